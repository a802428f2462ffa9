import { type RecallMode, canRecall, kinds } from '../../src/shared/chat'
import type { Data } from '../base/database'
import type { Message } from '../data/conversations'
import { deletions, messages, participants } from '../data/conversations'
import { isManager } from '../data/groups'
import type { Conversation } from './conversations'
import { nameFor, recalledByWriter } from './messages'

/** Whether the member may recall a message as its sender or as a manager; undefined if they may not. */
export const recallModeOf = (data: Data, { me, group }: Conversation, message: Message) =>
  canRecall(message, { userId: me.uid, isManager: group && isManager(data, group, me.uid) })

/** Changes that turn a message into a note that it was recalled, with none of its content left. */
export const recalledFields = (line: string, by: RecallMode = 'admin'): Partial<Message> => ({
  highmode: kinds.system,
  message: line,
  preview: line,
  special: { type: by === 'self' ? recalledByWriter : 'revoked_by_admin', value: '' },
  at: '',
  quote: '',
  quotemid: 0,
  vid: 0,
  poster: '',
  yuyintime: 0,
})

/** Recalls a message for all participants. */
export function recall(data: Data, { me, key, type, group }: Conversation, { id }: Message, mode: RecallMode) {
  const line = `${nameFor(data, me, me, group?.id)} 撤回了一条消息`
  data.change(messages, { id }, recalledFields(line, mode))
  for (const participant of data.rows(participants, { key }).filter(({ uid }) => uid !== me.uid))
    data.push(participant.uid, { type: 'canclechat', dialogtype: type, dialogid: participant.cid, mid: id, spct: line })
}

/** Deletes a message from this member's history only. */
export function deleteForMember(data: Data, { me }: Conversation, { id }: Message) {
  data.db.insert(deletions).values({ uid: me.uid, mid: id }).onConflictDoNothing().run()
}
