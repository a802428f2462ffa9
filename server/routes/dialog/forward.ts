/*
 * Forwards messages to a conversation, one by one or merged into a single record, and opens such a
 * record again. forwardableMessages picks the messages that the member may pass on, copyOf or
 * mergedRecord turns them into new ones, and write checks and sends each. A merged message carries
 * only a head with the record's id, while its content is kept in forwardRecords.
 */
import type { ShareReply } from '../../../src/page-dialog/share/singleShare.dto'
import { kinds } from '../../../src/shared/chat'
import { cutComment, FORWARD_MAX_BATCH } from '../../../src/shared/chat/forwardRules'
import type { ForwardBundle } from '../../../src/utils/chat/chat.dto'
import type { Data } from '../../base/database'
import { escapeText } from '../../chat/chatHtml'
import { dialogRows } from '../../chat/conversationList'
import type { Conversation } from '../../chat/conversations'
import { checkMayPost, conversationOf } from '../../chat/conversations'
import { copyOf, forwardableMessages, isFirstRequest, mergedRecord, readableMessage } from '../../chat/forwarding'
import { sendMessage, conversationTitle } from '../../chat/messages'
import type { NewMessage } from '../../data/conversations'
import { messages } from '../../data/conversations'
import { forwardRecords } from '../../data/forwards'
import type { Call, Routes } from '../../routing'
import { Refusal, signedIn, success, text, whole } from '../../routing'

/** Sends one message. Checks the rights for each, since a group can limit the number of messages per day. */
function write(data: Data, conversation: Conversation, message: NewMessage) {
  checkMayPost(data, conversation)
  sendMessage(data, conversation, message)
}

/** Forwards one message to one conversation. */
function shareMessage(call: Call) {
  const conversation = conversationOf(call)
  const [message] = forwardableMessages(call.data, conversation.me, [whole(call.params.mid)], 'each')
  // The assertion relies on forwardableMessages either returning the one requested message or
  // throwing.
  write(call.data, conversation, copyOf(message!))
  return success({ dialogname: conversationTitle(call.data, conversation), dialogcover: conversation.group?.pic ?? conversation.peer?.avatar })
}

export const routes: Routes = {
  /** GET lists the conversations to choose from, POST forwards to the chosen one. */
  async 'dialog/share'(call) {
    if (call.method === 'POST')
      return call.data.whenFree(() => shareMessage(call))
    return { title: '分享到...', dialogs: await dialogRows(call.data, signedIn(call)), groupAvailable: true } satisfies ShareReply
  },

  /** Deletes a message that was prepared for sharing but not sent. */
  'dialog/clearmsg'(call) {
    const { uid } = signedIn(call)
    // The uid restricts the deletion to the member's own messages.
    call.data.remove(messages, { id: whole(call.params.mid), key: '', uid })
    return success('已清理')
  },

  'dialog/forward'(call) {
    const { data, params } = call
    const conversation = conversationOf(call)
    const request = text(params.request_id)
    const ids = text(params.mids).split(',').map(whole)
    // Splitting an empty list still gives one entry, so ids is never empty, and an id of 0 refuses
    // the whole request. A batch of exactly FORWARD_MAX_BATCH is allowed.
    if (!request || request.length > 64 || ids.includes(0) || ids.length > FORWARD_MAX_BATCH)
      throw new Refusal('参数错误')
    // A phone that repeats a request with the same id gets the same success reply, and nothing is
    // sent a second time. The parameters are checked first, so a malformed request does not use up
    // its id.
    if (!isFirstRequest(data, conversation.me, request))
      return success('已转发')
    // Anything but 'merge' means one by one.
    const mode = params.mode === 'merge' ? 'merge' : 'each'
    const chosen = forwardableMessages(data, conversation.me, ids, mode)
    const copies = mode === 'merge' ? [mergedRecord(data, conversation.me, chosen)] : chosen.map(copyOf)
    // Three messages with a comment lead to four calls of write, or to two if they are merged.
    // Each call checks the right to post again, so a limit can be reached partway.
    copies.forEach(copy => write(data, conversation, copy))
    const comment = cutComment(text(params.comment))
    if (comment)
      write(data, conversation, { highmode: kinds.text, message: `<p>${escapeText(comment)}</p>` })
    return success('已转发')
  },

  'dialog/forwardbundle'(call) {
    const { highmode, message } = readableMessage(call.data, signedIn(call), whole(call.params.mid))
    // This must come before JSON.parse, since messages of other kinds need not contain JSON.
    if (highmode !== kinds.forwardBundle)
      throw new Refusal('聊天记录不存在')
    const head = JSON.parse(message) as ForwardBundle
    // The assertion assumes that the record still exists for as long as a message refers to it, so
    // records must not be removed on their own.
    const record = call.data.find(forwardRecords, { id: head.record })!
    return success({ ...head, snapshot: record.snapshot })
  },
}
