import type { GroupWxappLaunchMeta, InviteSource } from './groups/groups.dto'
import { navito, navitoWxapp } from './navigation'
import type { ServerReply } from './reply.dto'
import { get } from './requests'

export function normalizeInteractiveInviteSource(value: unknown, fallback: unknown = 'link'): InviteSource {
  const [given, otherwise] = [value, fallback].map(source => String(source || '').trim().toLowerCase())
  if (given === 'link' || given === 'scan')
    return given
  return otherwise === 'scan' ? 'scan' : 'link'
}

/** The query of a group's page: the group, and who invited the member. Unknown values are left out. */
export function buildGroupDetailParams(gid: number, fromuid = 0, scene = '', invite_uid = 0, source?: string): Record<string, unknown> {
  if (gid <= 0)
    return {}
  return {
    gid,
    ...(fromuid && { fromuid }),
    ...(scene && { scene }),
    ...(invite_uid && { invite_uid }),
    invite_source: normalizeInteractiveInviteSource(source, scene && 'scan'),
  }
}

export function openGroupInApp(...invitation: Parameters<typeof buildGroupDetailParams>): boolean {
  const params = buildGroupDetailParams(...invitation)
  if (!params.gid)
    return false
  navito('group/detail', params)
  return true
}

/** Rejects when the group has no mini program; the caller tells the member. */
export async function fetchGroupWxappMeta(gid: number, fromuid: number): Promise<GroupWxappLaunchMeta> {
  const reply = await get<GroupWxappLaunchMeta & Pick<ServerReply, 'type'> | null>('group/wxaLaunchMeta', { gid, fromuid }, { quiet: true })
  if (!reply?.appid || reply.type === 'error')
    throw new Error(`Group ${gid} has no mini program`)
  return reply
}

export type WxappLaunchResult = { ok: true } | { ok: false, reason: 'missing_original_id' | 'missing_launch_path' }

export function launchGroupWxapp({ appid, ...meta }: GroupWxappLaunchMeta): WxappLaunchResult {
  const originalId = meta.originalId || meta.original_id
  const launchPath = meta.launchPath || meta.launch_path
  if (!originalId)
    return { ok: false, reason: 'missing_original_id' }
  if (!launchPath)
    return { ok: false, reason: 'missing_launch_path' }
  // `navitoWxapp` splits the text at its commas. The empty last part would be a web address.
  navitoWxapp(encodeURIComponent([appid, launchPath.replaceAll(',', '%2C'), originalId, ''].join(',')))
  return { ok: true }
}
