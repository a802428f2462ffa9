import type { Data } from '../base/database'
import type { Message } from '../data/conversations'
import type { Place } from './conversations'
import { type RecallMode, canRecall, kinds } from '../../src/shared/chat'
import { deletions, messages, sides } from '../data/conversations'
import { isManager } from '../data/groups'
import { nameFor, recalledByWriter } from './messages'

/** As what the member may take a message back, if at all. */
export const recallModeOf = (data: Data, { me, group }: Place, message: Message) =>
  canRecall(message, { userId: me.uid, isManager: group && isManager(data, group, me.uid) })

/** What is left of a message that was taken back: a line that says so, and nothing that it carried. */
export const withdrawn = (line: string, by: RecallMode = 'admin'): Partial<Message> => ({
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
export function recall(data: Data, { me, key, type, group }: Place, { id }: Message, mode: RecallMode) {
  const line = `${nameFor(data, me, me, group?.id)} 撤回了一条消息`
  data.change(messages, { id }, withdrawn(line, mode))
  for (const side of data.rows(sides, { key }).filter(({ uid }) => uid !== me.uid))
    data.push(side.uid, { type: 'canclechat', dialogtype: type, dialogid: side.cid, mid: id, spct: line })
}

/** Takes a message out of one member's history only. */
export function hide(data: Data, { me }: Place, { id }: Message) {
  data.db.insert(deletions).values({ uid: me.uid, mid: id }).onConflictDoNothing().run()
}
