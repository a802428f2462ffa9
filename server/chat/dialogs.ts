/*
 * Builds the member's list of conversations and the total of their unread messages. Both start
 * from the member's rows in `sides` and share one rule for which of them are listed. The list
 * first fixes the order of all keys, then reads the display data piece by piece, joining the
 * newest message with the group or the peer. The database calls are synchronous and block the
 * server, so it pauses between the pieces.
 */
import type { DialogRow } from '../../src/shared/chat'
import type { Data } from '../base/database'
import type { Member } from '../data/members'
import { setImmediate as othersFirst } from 'node:timers/promises'
import { and, desc, eq, gt, inArray, sql, sum } from 'drizzle-orm'
import { kinds } from '../../src/shared/chat'
import { applyStates } from '../../src/shared/operators'
import { messages, sides } from '../data/conversations'
import { groups } from '../data/groups'
import { findMember, members } from '../data/members'
import { operators } from '../data/operators'
import { providers } from '../data/providers'
import { friendships } from '../data/relations'
import { nameFor, noticeTitles, ownRecall, previewFor, recalledByWriter } from './messages'

/** A member may have thousands of conversations. */
const PIECE = 300

/**
 * `removed` is compared with the id of the newest message: a conversation removed at message 50
 * stays hidden while `last` is 50 and returns with message 51.
 */
const isListed = (uid: number) => and(eq(sides.uid, uid), gt(sides.last, sides.removed))

/** Messages that wait for the member, without those of muted conversations. */
export function countUnread(data: Data, uid: number): number {
  // A sum over no rows is null, hence the fallback to 0.
  const total = data.db.select({ unread: sum(sides.unread).mapWith(Number) }).from(sides).where(and(isListed(uid), eq(sides.muted, false))).get()
  return total?.unread ?? 0
}

const order = [desc(sides.pinned), desc(sides.last)]

/** The member's conversations, pinned ones first, then by their newest message. Others are answered between the pieces. */
export async function dialogRows(data: Data, me: Member): Promise<DialogRow[]> {
  const keys = data.db.select({ key: sides.key }).from(sides).where(isListed(me.uid)).orderBy(...order).all().map(({ key }) => key)
  const rows: DialogRow[] = []
  // With 700 keys the pieces start at 0, 300 and 600, with two pauses and none after the last
  // piece. Data may change during a pause: `readRows` checks `isListed` again, so a conversation
  // removed meanwhile drops out, while one added after the keys were read is missing.
  for (let at = 0; at < keys.length; at += PIECE) {
    rows.push(...readRows(data, me, keys.slice(at, at + PIECE)))
    if (at + PIECE < keys.length)
      await othersFirst()
  }
  return rows
}

function readRows(data: Data, me: Member, keys: string[]): DialogRow[] {
  // `cid` is a group's id or a member's uid, depending on the type. The joins therefore test the
  // type too, or group 101 would also match the member with uid 101. For a private chat the
  // reader's own remark precedes the nickname unless it is empty. The order is applied again
  // because `inArray` doesn't keep that of the keys.
  return data.db
    .select({
      cid: sides.cid,
      type: sides.type,
      muted: sides.muted,
      noread: sides.unread,
      pinned: sides.pinned,
      last: sides.last,
      sender: messages.uid,
      highmode: messages.highmode,
      preview: messages.preview,
      /** Most rows needn't read what a card holds. */
      isRecalled: sql<number>`${messages.highmode} = ${kinds.system} AND ${messages.special} ->> '$.type' = ${recalledByWriter}`,
      at: messages.at,
      read: sides.read,
      addtime: messages.addtime,
      title: sql<string>`coalesce(${groups.name}, nullif(${friendships.remark}, ''), ${members.nickname}, '')`,
      avatar: sql<string>`coalesce(${groups.pic}, ${members.avatar}, '')`,
      tags: sql<string>`coalesce(${groups.tags}, '')`,
      isProvider: sql<number>`${providers.uid} is not null`,
      isOperator: sql<number>`${operators.uid} is not null`,
    })
    .from(sides)
    .innerJoin(messages, eq(messages.id, sides.last))
    .leftJoin(groups, and(eq(sides.type, 'group'), eq(groups.id, sides.cid)))
    .leftJoin(members, and(eq(sides.type, 'normal'), eq(members.uid, sides.cid)))
    .leftJoin(friendships, and(eq(sides.type, 'normal'), eq(friendships.uid, me.uid), eq(friendships.fuid, sides.cid)))
    .leftJoin(providers, eq(providers.uid, members.uid))
    .leftJoin(operators, and(eq(operators.uid, members.uid), eq(operators.status, applyStates.certified)))
    .where(and(isListed(me.uid), inArray(sides.key, keys)))
    .orderBy(...order)
    .all()
    // Field by field: spreading thousands of rows takes longer than reading them.
    .map(row => ({
      cid: row.cid,
      type: row.type,
      title: row.title || noticeTitles[row.type] || '',
      avatar: row.avatar,
      tags: row.tags,
      noread: row.noread,
      muted: Number(row.muted),
      istop: Number(row.pinned),
      nicknametext: row.type === 'group' && row.highmode !== kinds.system ? groupSender(data, me, row.sender, row.cid) : '',
      message: lineOf(row, me.uid),
      addtime: row.addtime,
      is_s: row.isProvider,
      is_operator: row.isOperator,
      dateline: row.addtime,
      datetime: '',
      url: `dialog/index?cid=${row.cid}&type=${row.type}`,
      last_message_id: row.last,
    }))
}

/**
 * The reader's own messages are settled first, regardless of `read`. For others the stored preview
 * serves once the message is read; with `last` 20 and `read` 18, `previewFor` makes a line for
 * this reader.
 */
function lineOf(row: { sender: number, isRecalled: number, last: number, read: number, preview: string, at: string }, reader: number): string {
  if (row.sender === reader)
    return row.isRecalled ? ownRecall : row.preview
  return row.last > row.read ? previewFor(row, reader) : row.preview
}

function groupSender(data: Data, me: Member, uid: number, gid: number): string {
  // A sender who can't be found gives an empty text, so the line appears without a name and colon.
  const sender = findMember(data, uid)
  return sender ? `${uid === me.uid ? '我' : nameFor(data, me, sender, gid)}：` : ''
}
