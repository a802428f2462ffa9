import type { Data } from '../base/database'
import type { Message } from '../data/conversations'
import { messages, participants } from '../data/conversations'
import { findMember } from '../data/members'
import { openConversation } from './conversations'
import { chatMessages, previewOf } from './messages'

/** Shows everybody in its conversation what has become of a message. */
export function pushMessageUpdate(data: Data, { id, key }: Message) {
  const changed = data.rows(messages, { id })
  for (const { uid, type: dialogtype, cid } of data.rows(participants, { key })) {
    const [raw] = chatMessages(data, openConversation(data, findMember(data, uid)!, dialogtype, cid), changed)
    data.push(uid, { type: 'updatemessage', dialogtype, dialogid: cid, mid: id, raw })
  }
}

/** Puts other words in the place of these, unless its writer has taken the message back meanwhile. */
export function replaceMessageText(data: Data, id: number, from: string, to: string) {
  const message = data.find(messages, { id, message: from })
  if (!message)
    return
  data.change(messages, { id }, { message: to, preview: previewOf({ ...message, message: to }) })
  pushMessageUpdate(data, message)
}
