import { core } from '@/core'
import { isRecord } from '@/shared/values'
import type { DialogReply, GroupInfo } from '../conversation/conversation.dto'
import type { ConversationRecord } from '../conversation/types'

interface GroupSettings extends Partial<Pick<DialogReply, 'canpost' | 'cantpostText' | 'mute_schedule'>> {
  /** servers may send only some of its fields */
  group?: Partial<GroupInfo>
}

/** Reloads the settings that the group's managers may have changed since the conversation was loaded. */
export async function refreshGroup(chat: ConversationRecord) {
  const reply = await core.get<GroupSettings>('dialog/index', { cid: chat.chatid, type: 'group', refresh: 1 }, { quiet: true }).catch(() => undefined)
  if (!isRecord(reply) || core.isServerReply(reply))
    return
  const { data } = chat
  const { canpost = data.canpost, cantpostText = data.cantpostText, mute_schedule = data.mute_schedule, group }: GroupSettings = reply
  Object.assign(data, { canpost, cantpostText, mute_schedule, group: { ...data.group, ...group } })
}
