/*
 * Builds a member's conversation list and unread total from their participant rows. dialogRows
 * first reads just the keys in their final order, then passes slices of them to loadBatch, which
 * joins message, title and flags in one query and shapes the rows for the app. Both queries sort
 * by the same expressions, so the batches can simply be appended. Other requests run between
 * batches, so data may change midway: a conversation removed meanwhile is dropped by the repeated
 * isListed check.
 */
import { setImmediate as yieldToEventLoop } from 'node:timers/promises'
import { and, desc, eq, gt, inArray, sql, type SQLWrapper, sum } from 'drizzle-orm'
import type { DialogRow } from '../../src/shared/chat'
import { kinds } from '../../src/shared/chat'
import { applyStates } from '../../src/shared/operators'
import type { Data } from '../base/database'
import { deletions, messages, participants } from '../data/conversations'
import { groups } from '../data/groups'
import type { Member } from '../data/members'
import { findMember, members } from '../data/members'
import { operators } from '../data/operators'
import { providers } from '../data/providers'
import { friendships } from '../data/relations'
import { nameFor, noticeTitles, ownRecallText, previewFor, recalledByWriter } from './messages'

/**
 * Conversations that one query reads. A member may have thousands, and other requests are served between the batches.
 */
const BATCH_SIZE = 300

/**
 * Removing a conversation hides it only up to its current message. With last and removed both at
 * 40 it is hidden, and message 41 lists it again.
 */
const isListed = (uid: number) => and(eq(participants.uid, uid), gt(participants.last, participants.removed))

/** The member's unread messages, without those of muted conversations. */
export function countUnread(data: Data, uid: number): number {
  const total = data.db.select({ unread: sum(participants.unread).mapWith(Number) }).from(participants).where(and(isListed(uid), eq(participants.muted, false))).get()
  // SQL's sum over no rows is NULL, which must become 0 for members without any listed
  // conversation.
  return total?.unread ?? 0
}

/**
 * Refers to the participants row of the surrounding query, so it works only inside a query on that
 * table. The id is an SQL expression because shownLast needs it for two columns: if 90 is the last
 * message and the member has deleted 90 and 88, the search goes on to 87.
 */
const isDeleted = (mid: SQLWrapper) => sql`EXISTS (SELECT 1 FROM ${deletions} WHERE ${deletions.uid} = ${participants.uid} AND ${deletions.mid} = ${mid})`

/** The id of the last message that the member hasn't deleted. */
const shownLast = sql`iif(${isDeleted(participants.last)}, (
  SELECT max(id) FROM ${messages} AS earlier WHERE earlier.key = ${participants.key} AND id < ${participants.last} AND id > ${participants.cleared} AND NOT ${isDeleted(sql`earlier.id`)}
), ${participants.last})`

/**
 * Sorts by the conversation's real last message, even if the member has deleted that one and sees
 * an older preview.
 */
const order = [desc(participants.pinned), desc(participants.last)]

/** The member's conversations, pinned ones first, then by their newest message. */
export async function dialogRows(data: Data, me: Member): Promise<DialogRow[]> {
  // Reading all keys at once fixes the order, so a message that arrives between two batches can't
  // make a conversation appear twice or get skipped.
  const keys = data.db.select({ key: participants.key }).from(participants).where(isListed(me.uid)).orderBy(...order).all().map(({ key }) => key)
  const rows: DialogRow[] = []
  // 700 conversations are read as 300, 300 and 100, with two pauses. A list of up to 300 needs
  // none.
  for (let at = 0; at < keys.length; at += BATCH_SIZE) {
    rows.push(...loadBatch(data, me, keys.slice(at, at + BATCH_SIZE)))
    if (at + BATCH_SIZE < keys.length)
      await yieldToEventLoop()
  }
  return rows
}

function loadBatch(data: Data, me: Member, keys: string[]): DialogRow[] {
  // The joins are left joins because a row must survive without its partner: if the member has
  // deleted all messages, shownLast is NULL and the coalesce calls supply empty values. The type
  // is part of the join conditions since cid is a group's id in one type and a member's id in
  // another, and the same number may exist in both.
  return data.db
    .select({
      cid: participants.cid,
      type: participants.type,
      muted: participants.muted,
      noread: participants.unread,
      pinned: participants.pinned,
      last: participants.last,
      sender: sql<number>`coalesce(${messages.uid}, 0)`,
      highmode: messages.highmode,
      preview: sql<string>`coalesce(${messages.preview}, '')`,
      // Compared in SQL, so that the long `special` isn't read for every row.
      isRecalled: sql<number>`${messages.highmode} = ${kinds.system} AND ${messages.special} ->> '$.type' = ${recalledByWriter}`,
      at: sql<string>`coalesce(${messages.at}, '')`,
      read: participants.read,
      addtime: sql<number>`coalesce(${messages.addtime}, (SELECT addtime FROM ${messages} AS newest WHERE newest.id = ${participants.last}))`,
      title: sql<string>`coalesce(${groups.name}, nullif(${friendships.remark}, ''), ${members.nickname}, '')`,
      avatar: sql<string>`coalesce(${groups.pic}, ${members.avatar}, '')`,
      tags: sql<string>`coalesce(${groups.tags}, '')`,
      isProvider: sql<number>`${providers.uid} is not null`,
      isOperator: sql<number>`${operators.uid} is not null`,
    })
    .from(participants)
    .leftJoin(messages, eq(messages.id, shownLast))
    .leftJoin(groups, and(eq(participants.type, 'group'), eq(groups.id, participants.cid)))
    .leftJoin(members, and(eq(participants.type, 'normal'), eq(members.uid, participants.cid)))
    .leftJoin(friendships, and(eq(participants.type, 'normal'), eq(friendships.uid, me.uid), eq(friendships.fuid, participants.cid)))
    .leftJoin(providers, eq(providers.uid, members.uid))
    .leftJoin(operators, and(eq(operators.uid, members.uid), eq(operators.status, applyStates.certified)))
    .where(and(isListed(me.uid), inArray(participants.key, keys)))
    .orderBy(...order)
    .all()
    // No spread here: with thousands of rows it takes longer than the query.
    .map(row => ({
      cid: row.cid,
      type: row.type,
      title: row.title || noticeTitles[row.type] || '',
      avatar: row.avatar,
      tags: row.tags,
      noread: row.noread,
      muted: Number(row.muted),
      istop: Number(row.pinned),
      nicknametext: row.type === 'group' && row.highmode !== kinds.system ? groupSenderPrefix(data, me, row.sender, row.cid) : '',
      message: previewLine(row, me.uid),
      addtime: row.addtime,
      is_s: row.isProvider,
      is_operator: row.isOperator,
      dateline: row.addtime,
      datetime: '',
      url: `dialog/index?cid=${row.cid}&type=${row.type}`,
      last_message_id: row.last,
    }))
}

function previewLine(row: { sender: number, isRecalled: number, last: number, read: number, preview: string, at: string }, reader: number): string {
  // The writer sees their own message without a mention mark, and a recall worded from their side.
  if (row.sender === reader)
    return row.isRecalled ? ownRecallText : row.preview
  // Marks such as "[有人@我]" are for unread messages: with last at 41 and read at 40 previewFor
  // decides, and once read reaches 41 the plain preview is shown.
  return row.last > row.read ? previewFor(row, reader) : row.preview
}

function groupSenderPrefix(data: Data, me: Member, uid: number, gid: number): string {
  const sender = findMember(data, uid)
  // Without a known sender the prefix is empty, so the line doesn't start with a lone colon.
  return sender ? `${uid === me.uid ? '我' : nameFor(data, me, sender, gid)}：` : ''
}
