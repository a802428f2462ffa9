import { core } from '@/core'
import { isRecord } from '@/shared/values'
import type { DialogReply } from '../conversation/conversation.dto'
import type { ConversationRecord } from '../conversation/types'

/** Reloads the settings that the group's managers may have changed since the conversation was loaded. */
export async function refreshGroup({ chatid: cid, data }: ConversationRecord) {
  const reply = await core.get<Partial<DialogReply>>('dialog/index', { cid, type: 'group', refresh: 1 }, { quiet: true }).catch(() => undefined)
  if (!isRecord(reply) || core.isServerReply(reply))
    return
  const { canpost = data.canpost, cantpostText = data.cantpostText, mute_schedule = data.mute_schedule, group = data.group } = reply
  Object.assign(data, { canpost, cantpostText, mute_schedule, group })
}
