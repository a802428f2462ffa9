import type { Call, Routes } from '../../routing'
import { checkWriting, enter, placeOf } from '../../chat/conversations'
import { chatMessages, say } from '../../chat/messages'
import { hide, recall, recallModeOf } from '../../chat/recalls'
import { readPlace } from '../../chat/writing'
import { addToCollections } from '../../data/collections'
import { messages, sides } from '../../data/conversations'
import { Refusal, signedIn, success, text, whole } from '../../routing'

/** The message that a call names, in the conversation in which the member has it. */
function messageOf(call: Call) {
  const me = signedIn(call)
  const message = call.data.find(messages, { id: whole(call.params.mid) })
  const side = message && call.data.find(sides, { key: message.key, uid: me.uid })
  if (!side)
    throw new Refusal('找不到该消息')
  return { message, place: enter(call.data, me, side.type, side.cid) }
}

export const routes: Routes = {
  'dialog/location'(call) {
    const place = placeOf(call)
    checkWriting(call.data, place)
    return success(chatMessages(call.data, place, [say(call.data, place, readPlace(call))])[0])
  },

  /** For everybody while the member may take it back, else for the member alone; `recall` asks for nothing less. */
  'dialog/cancelchat'(call) {
    const { message, place } = messageOf(call)
    const mode = recallModeOf(call.data, place, message)
    if (mode)
      recall(call.data, place, message, mode)
    else if (text(call.params.recall))
      throw new Refusal('消息已超过可撤回的时间')
    else
      hide(call.data, place, message)
    return success('操作成功')
  },

  'dialog/collect'(call) {
    const { message, place } = messageOf(call)
    addToCollections(call.data, place.me.uid, 'message', message.id)
    return success('收藏成功')
  },
}
