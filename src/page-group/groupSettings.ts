import { core } from '@/core'
import type { GroupSettings, GroupSettingsReply } from '@/core/groups/groups.dto'
import type { ServerReply } from '@/core/reply.dto'
import { normalizeFloatIcon } from '@/shared/groups/floatIcon'
import { isRecord } from '@/shared/values'
import { idempotentPost } from '@/utils/requests/idempotentPost'

/* Several pages edit these settings, but each saves them as a whole, so they must send the other pages' fields unchanged. */

/** The settings of a new group. */
export const newGroup = (): GroupSettings => ({
  name: '',
  pic: '',
  description_img: '',
  description: '',
  allowpost: 1,
  protective: 0,
  allowjoin: 1,
  joinaudit: 0,
  fee: 0,
  commission_rate: '',
  gift_credit1: 0,
  notice: '',
  ishide: 1,
  localjoin_mode: 0,
  auto_invite_join: 0,
  position: '',
  welcome: '',
  welcome_interval: 0,
  province: '',
  city: '',
  dist: '',
  address: '',
  industry: 0,
  category: 0,
  tags: '',
  isExpose: 0,
  float_icon: normalizeFloatIcon(undefined),
  course_share_access: 2,
  normal_user_post_limit: 0,
  mute_schedule_enabled: 0,
  mute_schedule_start: 0,
  mute_schedule_end: 360,
})

/** Reads the settings from a reply. Missing fields get the values of a new group. */
export function readGroup(group: Record<string, unknown>): GroupSettings {
  const start = newGroup()
  const known = Object.fromEntries(Object.keys(start).filter(field => field in group).map(field => [field, group[field]]))
  const { tags, commission_rate: rate } = known
  return {
    ...start,
    ...known,
    tags: Array.isArray(tags) ? tags.join() : String(tags ?? ''),
    commission_rate: rate === null || rate === undefined || Number(rate) < 0 ? '' : rate as number | string,
    course_share_access: known.course_share_access === 1 ? 1 : 2,
    float_icon: normalizeFloatIcon(known.float_icon),
  }
}

export const loadGroup = (gid: number) => core.get<GroupSettingsReply | ServerReply>('group/save', { mode: 'detail', gid })

/** Whether a reply has the settings of the group `gid`, or for 0 those of a new one. */
export const isGroup = (reply: GroupSettingsReply | ServerReply, gid: number): reply is GroupSettingsReply =>
  !core.isServerReply(reply) && isRecord(reply.group) && (!gid || Number(reply.group.id) > 0)

/** `joinfee` has to be sent with every save; without it the group would become free to join. */
export function saveGroup(gid: number, data: GroupSettings): Promise<ServerReply> {
  const post = idempotentPost()
  return post<ServerReply>('group/save', { data, joinfee: Number(data.fee) > 0 ? 1 : 0, token: 1, gid, mode: 'detail' }, { mask: true, isRepeatable: gid > 0 })
}
