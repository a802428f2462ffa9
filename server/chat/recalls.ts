import type { Data } from '../base/database'
import type { Message } from '../data/conversations'
import type { Conversation } from './conversations'
import { type RecallMode, canRecall, kinds } from '../../src/shared/chat'
import { deletions, messages, participants } from '../data/conversations'
import { isManager } from '../data/groups'
import { nameFor, recalledByWriter } from './messages'

/** As what the member may take a message back, if at all. */
export const recallModeOf = (data: Data, { me, group }: Conversation, message: Message) =>
  canRecall(message, { userId: me.uid, isManager: group && isManager(data, group, me.uid) })

/** What is left of a message that was taken back: a line that says so, and nothing that it carried. */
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

/** Takes a message back: a line that says so stands in its place, for everybody. */
export function recall(data: Data, { me, key, type, group }: Conversation, { id }: Message, mode: RecallMode) {
  const line = `${nameFor(data, me, me, group?.id)} 撤回了一条消息`
  data.change(messages, { id }, recalledFields(line, mode))
  for (const participant of data.rows(participants, { key }).filter(({ uid }) => uid !== me.uid))
    data.push(participant.uid, { type: 'canclechat', dialogtype: type, dialogid: participant.cid, mid: id, spct: line })
}

/** Takes a message out of one member's history only. */
export function deleteForMember(data: Data, { me }: Conversation, { id }: Message) {
  data.db.insert(deletions).values({ uid: me.uid, mid: id }).onConflictDoNothing().run()
}
