import { and, eq, lt, sql } from 'drizzle-orm'
import { kinds } from '../../src/shared/chat'
import type { ForwardMode } from '../../src/shared/chat/forwardRules'
import { isEachForwardable, isMergeForwardable } from '../../src/shared/chat/forwardRules'
import type { ForwardBundle } from '../../src/utils/chat/chat.dto'
import type { Data } from '../base/database'
import { DAY, now } from '../base/dates'
import type { Message, NewMessage } from '../data/conversations'
import { deletions, messages, participants } from '../data/conversations'
import { forwardRecords, forwardRequests } from '../data/forwards'
import { findGroupMember } from '../data/groups'
import type { Member } from '../data/members'
import { findMember } from '../data/members'
import { Refusal } from '../routing'
import { chatMessage } from './messages'

const PREVIEW_LINES = 4

/** Finds a message that the member can read, or has prepared to share; throws for any other one. */
export function readableMessage(data: Data, { uid }: Member, id: number): Message {
  const message = data.find(messages, { id })
  const participant = message?.key ? data.find(participants, { key: message.key, uid }) : undefined
  const isDeleted = participant && (id <= participant.cleared || data.count(deletions, { uid, mid: id }) > 0)
  if (!message || isDeleted || !(message.key ? participant : message.uid === uid))
    throw new Refusal('消息不存在或已被删除')
  return message
}

/** The messages to forward, in the order of the chat. */
export function forwardableMessages(data: Data, me: Member, ids: number[], mode: ForwardMode): Message[] {
  const selected = [...new Set(ids)].sort((one, other) => one - other).map(id => readableMessage(data, me, id))
  if (!selected.every(mode === 'merge' ? isMergeForwardable : isEachForwardable))
    throw new Refusal(mode === 'merge' ? '所选消息中有不支持合并转发的内容' : '该消息不支持转发')
  return selected
}

/** The content of a message to send it again, without its mentions and its quote. */
export const copyOf = ({ highmode, message, special, vid, poster, yuyintime }: Message): NewMessage => ({ highmode, message, special, vid, poster, yuyintime })

/**
 * One message with a copy of all selected ones. It uses the senders' own nicknames, since its readers may not know
 * them.
 */
export function mergedRecord(data: Data, me: Member, selected: Message[]): NewMessage {
  const participant = data.find(participants, { key: selected[0]!.key, uid: me.uid })
  if (!participant || selected.some(({ key }) => key !== participant.key))
    throw new Refusal('只能合并转发同一会话的消息')
  const { type, cid } = participant

  const sender = (uid: number) => {
    const { nickname = '', avatar = '' } = findMember(data, uid) ?? {}
    return { nickname: (type === 'group' && findGroupMember(data, cid, uid)?.nickname) || nickname, avatar }
  }
  const snapshot = selected.map(message => ({ ...chatMessage(message, participant, sender(message.uid), 0), quotemid: 0 }))
  const names = [me.uid, cid].map(uid => sender(uid).nickname)
  const head: Omit<ForwardBundle, 'snapshot'> = {
    title: type === 'group' ? '群聊的聊天记录' : `${names.join('和')}的聊天记录`,
    count: selected.length,
    preview: selected.slice(0, PREVIEW_LINES).map(({ preview }, at) => ({ nickname: snapshot[at]!.nickname, brief: preview })),
    src_type: type,
    src_chatid: cid,
    forwarded_at: now(),
    record: data.add(forwardRecords, { snapshot }).id,
  }
  return { highmode: kinds.forwardBundle, message: JSON.stringify(head), special: { type: 'normal', value: '', simpleContent: '[聊天记录]' } }
}

/** Whether the member has received a merged forward that contains this video. */
export function receivedInMergedRecord(data: Data, uid: number, vid: number): boolean {
  const record = sql`iif(${messages.highmode} = ${kinds.forwardBundle}, json_extract(${messages.message}, '$.record'), 0)`
  const hasVideo = sql`EXISTS (SELECT 1 FROM json_each(${forwardRecords.snapshot}) WHERE json_extract(value, '$.vid') = ${vid})`
  return data.db.select({ id: messages.id }).from(messages)
    .innerJoin(participants, and(eq(participants.key, messages.key), eq(participants.uid, uid)))
    .innerJoin(forwardRecords, eq(forwardRecords.id, record))
    .where(hasVideo).limit(1).get() !== undefined
}

/** Returns false for a request that was handled before: the phone repeats it when the reply to the first one got lost. */
export function isFirstRequest(data: Data, { uid }: Member, request: string): boolean {
  const addtime = now()
  data.db.delete(forwardRequests).where(lt(forwardRequests.addtime, addtime - DAY)).run()
  return data.db.insert(forwardRequests).values({ uid, request, addtime }).onConflictDoNothing().run().changes > 0
}
