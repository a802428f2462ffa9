/*
 * Saves the settings that a manager's form sends: readSettings validates all of them before the
 * first write, then the plain fields and the notice are stored separately. Finally the group is
 * read again to see whether open chats must reload.
 */
import type { Group } from '../data/groups'
import { changeGroup, findGroup, groupMembers } from '../data/groups'
import type { Call } from '../routing'
import { Refusal, signedIn, success } from '../routing'
import { changeNotice, readSettings } from './settings'

/** Settings that open chats show. The members' phones load the conversation again when one of them changes. */
const shownInChat = ['allowpost', 'mute_schedule_enabled', 'mute_schedule_start', 'mute_schedule_end', 'normal_user_post_limit', 'float_icon'] as const

export function saveGroup(call: Call, before: Group, fields: Record<string, unknown>) {
  const { data } = call
  const { notice, ...changes } = readSettings(call, fields, before)
  if (changes.pic === '')
    throw new Refusal('请上传群组头像')
  if (Object.keys(changes).length)
    changeGroup(data, before, changes)
  if (notice !== undefined && notice !== before.notice)
    changeNotice(data, before, notice, signedIn(call).uid)
  // `before` still holds the old values, so the comparison needs a fresh copy. Comparing as JSON
  // lets an unchanged float_icon object count as equal.
  const after = findGroup(data, before.id)
  if (shownInChat.some(field => JSON.stringify(after?.[field]) !== JSON.stringify(before[field])))
    data.rows(groupMembers, { gid: before.id }).forEach(({ uid }) => data.signal(uid, { type: 'redialog' }))
  return success('保存成功')
}
