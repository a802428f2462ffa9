import { checkMayPost, conversationOf, openConversation } from '../../chat/conversations'
import { readLocation } from '../../chat/messageInput'
import { chatMessages, sendMessage } from '../../chat/messages'
import { deleteForMember, recall, recallModeOf } from '../../chat/recalls'
import { addToCollections } from '../../data/collections'
import { messages, participants } from '../../data/conversations'
import type { Call, Routes } from '../../routing'
import { Refusal, signedIn, success, text, whole } from '../../routing'

/** The message that a call names, with its conversation, if the member takes part in it. */
function messageOf(call: Call) {
  const me = signedIn(call)
  const message = call.data.find(messages, { id: whole(call.params.mid) })
  const participant = message && call.data.find(participants, { key: message.key, uid: me.uid })
  if (!participant)
    throw new Refusal('找不到该消息')
  return { message, conversation: openConversation(call.data, me, participant.type, participant.cid) }
}

export const routes: Routes = {
  'dialog/location'(call) {
    const conversation = conversationOf(call)
    checkMayPost(call.data, conversation)
    return success(chatMessages(call.data, conversation, [sendMessage(call.data, conversation, readLocation(call))])[0])
  },

  /**
   * Recalls the message for everybody while that is allowed, afterwards deletes it only for the member. With `recall`, it
   * refuses instead of deleting.
   */
  'dialog/cancelchat'(call) {
    const { message, conversation } = messageOf(call)
    const mode = recallModeOf(call.data, conversation, message)
    if (mode)
      recall(call.data, conversation, message, mode)
    else if (text(call.params.recall))
      throw new Refusal('消息已超过可撤回的时间')
    else
      deleteForMember(call.data, conversation, message)
    return success('操作成功')
  },

  'dialog/collect'(call) {
    const { message, conversation } = messageOf(call)
    addToCollections(call.data, conversation.me.uid, 'message', message.id)
    return success('收藏成功')
  },
}
