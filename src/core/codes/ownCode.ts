import { positiveInteger } from '@/shared/positiveInteger'
import { plainText, queryOf, readings, type CodeQuery } from './codeText'

export interface GroupCode {
  ownership: 'velmora'
  kind: 'group'
  gid: number
  fromuid: number
  /** the inviting member; 0 when none */
  invite_uid: number
  invite_source: 'scan'
  scene: string
}

interface MemberCode {
  ownership: 'velmora'
  kind: 'member'
  uid: number
  fromuid: number
  scene: string
}

export type VelmoraCodePayload = GroupCode | MemberCode

/** How deep codes may be nested in one another. */
const MAX_DEPTH = 3

/** The target of one of the app's own codes: a scene such as "g12f34" or "u7", or a link to a group or a member's card. */
export function parseVelmoraMiniProgramCodePayload(text: unknown, depth = 0): VelmoraCodePayload | null {
  const code = plainText(text)
  if (!code || depth === MAX_DEPTH)
    return null

  const texts = readings(code)
  const queries = texts.map(queryOf)
  const leadsTo = (path: RegExp) => texts.some(reading => path.test(plainText(reading).replaceAll('\\', '/')))
  const isCard = leadsTo(/member\/index/i)

  return sceneCode(code)
    ?? firstOf(queries, query => sceneCode(query.scene))
    ?? (leadsTo(/group[/.]detail/i) ? firstOf(queries, groupCode) : null)
    ?? (isCard ? firstOf(queries, query => memberCode(query, query.uid)) : null)
    ?? firstOf(queries, ({ q, path }) => parseVelmoraMiniProgramCodePayload(q, depth + 1) ?? parseVelmoraMiniProgramCodePayload(path, depth + 1))
    // Checked last: next to a nested card link, `fromuid` is the referrer and not the card's member.
    ?? (isCard ? firstOf(queries, query => memberCode(query, query.fromuid)) : null)
}

function firstOf(queries: CodeQuery[], read: (query: CodeQuery) => VelmoraCodePayload | null) {
  for (const query of queries) {
    const found = read(query)
    if (found)
      return found
  }
  return null
}

function sceneCode(text?: string): VelmoraCodePayload | null {
  const scene = plainText(text)
  const [, gid, inviter] = /^g(\d+)f(\d+)$/.exec(scene) ?? []
  if (positiveInteger(gid))
    return groupCode({ gid, fromuid: inviter, scene })
  const [, uid] = /^u(\d+)$/.exec(scene) ?? []
  return memberCode({ scene }, uid)
}

function groupCode({ gid, cid, fromuid, invite_uid, scene = '' }: CodeQuery): GroupCode | null {
  const group = positiveInteger(gid || cid)
  const referrer = positiveInteger(fromuid || invite_uid)
  return group
    ? { ownership: 'velmora', kind: 'group', gid: group, fromuid: referrer, invite_uid: positiveInteger(invite_uid || referrer), invite_source: 'scan', scene }
    : null
}

function memberCode({ fromuid, scene = '' }: CodeQuery, member?: string): MemberCode | null {
  const uid = positiveInteger(member)
  return uid ? { ownership: 'velmora', kind: 'member', uid, fromuid: positiveInteger(fromuid || uid), scene } : null
}
