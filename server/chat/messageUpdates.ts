import type { Data } from '../base/database'
import type { Message } from '../data/conversations'
import { messages, participants } from '../data/conversations'
import type { Member } from '../data/members'
import { findMember } from '../data/members'
import { openConversation } from './conversations'
import { chatMessages, previewOf } from './messages'

/** Pushes the present state of a message to all participants of its conversation, or to one of them. */
export function pushMessageUpdate(data: Data, { id, key }: Message, reader?: Member) {
  const changed = data.rows(messages, { id })
  for (const { uid, type: dialogtype, cid } of data.rows(participants, { key, ...reader && { uid: reader.uid } })) {
    const [raw] = chatMessages(data, openConversation(data, findMember(data, uid)!, dialogtype, cid), changed)
    data.push(uid, { type: 'updatemessage', dialogtype, dialogid: cid, mid: id, raw })
  }
}

/** Replaces the text of a message, unless the message has changed meanwhile, e.g. was recalled. */
export function replaceMessageText(data: Data, id: number, from: string, to: string) {
  const message = data.find(messages, { id, message: from })
  if (!message)
    return
  data.change(messages, { id }, { message: to, preview: previewOf({ ...message, message: to }) })
  pushMessageUpdate(data, message)
}
