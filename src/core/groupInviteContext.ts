import { decoded } from '@/platform/decoded'
import { positiveInteger } from '@/shared/positiveInteger'
import { isRecord } from '@/shared/values'
import { normalizeInteractiveInviteSource } from './groupInvitation'
import type { InviteSource } from './groups/groups.dto'

/** The group of a page, the referrer (`fromuid`) and the member who is credited with the invitation; 0 if unknown. */
export interface GroupInviteContext {
  gid: number
  fromuid: number
  invite_uid: number
  invite_source: InviteSource
}

type SceneParser = (scene: string) => Partial<GroupInviteContext> | null

const firstId = (...values: unknown[]) => values.map(positiveInteger).find(Boolean) ?? 0

/** The query of the route behind "#/" takes precedence over one before it. */
function parameterOf(link: string): (name: string) => string {
  const [, query = ''] = /#\/[^?]*\?([^#]+)/.exec(link) ?? /\?([^#]+)/.exec(link) ?? []
  const pairs = query.split('&').map((pair) => {
    const at = pair.indexOf('=')
    return [pair.slice(0, at), pair.slice(at + 1)] as const
  })
  return name => decoded(pairs.find(([key]) => key === name)?.[1] ?? '')
}

/** The invitation in a shared link to a group. */
export function extractGroupShareParams(link: unknown): GroupInviteContext {
  const parameter = parameterOf(String(link ?? ''))
  return {
    gid: firstId(parameter('gid'), parameter('cid')),
    invite_uid: firstId(parameter('invite_uid')),
    fromuid: firstId(parameter('fromuid')),
    invite_source: normalizeInteractiveInviteSource(parameter('invite_source')),
  }
}

/** The same for a page, from its own query, a mini-program scene or the link of a scanned code, in this order. */
export function resolveGroupInviteContext(options: Record<string, unknown> = {}, parseScene?: SceneParser): GroupInviteContext {
  const scene = options.scene || (isRecord(options.query) && options.query.scene)
  const scanned: Partial<GroupInviteContext> = (scene && parseScene?.(String(scene))) || {}
  const link = extractGroupShareParams(options.q && decoded(String(options.q)))
  const fromuid = firstId(options.fromuid, options.invite_uid, scanned.fromuid || scanned.invite_uid, link.fromuid || link.invite_uid)
  return {
    gid: firstId(options.gid, options.type === 'group' && options.cid, scanned.gid, link.gid),
    fromuid,
    invite_uid: firstId(options.invite_uid, fromuid, scanned.invite_uid, link.invite_uid),
    invite_source: normalizeInteractiveInviteSource(options.invite_source, (scanned.gid || link.gid) && 'scan'),
  }
}
