/*
 * Builds a member's conversation list and the total of unread messages, both from the rows of
 * `sides` with the member's uid. They share `isListed`, so a conversation that is hidden from the
 * list adds nothing to the total. The list takes preview and time from the last message, and title
 * and picture from the group or the other member.
 */
import type { DialogRow } from '../src/core/chat'
import type { Member } from './data/members'
import type { Data } from './database'
import { and, desc, eq, gt, sql, sum } from 'drizzle-orm'
import { messages, sides } from './data/conversations'
import { groups } from './data/groups'
import { findMember, members } from './data/members'
import { friendships } from './data/relations'
import { nameFor } from './messages'

/**
 * With `last` and `removed` both 12 a conversation is hidden; a `last` of 13 shows it again.
 */
const isListed = (uid: number) => and(eq(sides.uid, uid), gt(sides.last, sides.removed))

/** Messages that wait for the member, without those of muted conversations. */
export function countUnread(data: Data, uid: number): number {
  const total = data.db.select({ unread: sum(sides.unread).mapWith(Number) }).from(sides).where(and(isListed(uid), eq(sides.muted, false))).get()
  // SQL's sum over no rows is null, which becomes 0 here.
  return total?.unread ?? 0
}

/** The member's conversations, pinned ones first, then by their newest message. */
export function dialogRows(data: Data, me: Member): DialogRow[] {
  // `cid` is a group's id or a member's uid depending on `type`. The left joins therefore test the
  // type too, or a group would pick up the name of a member with the same number.
  return data.db
    .select({
      cid: sides.cid,
      type: sides.type,
      muted: sides.muted,
      noread: sides.unread,
      pinned: sides.pinned,
      last: sides.last,
      sender: messages.uid,
      preview: messages.preview,
      addtime: messages.addtime,
      title: sql<string>`coalesce(${groups.name}, nullif(${friendships.remark}, ''), ${members.nickname}, '')`,
      avatar: sql<string>`coalesce(${groups.pic}, ${members.avatar}, '')`,
      tags: sql<string>`coalesce(${groups.tags}, '')`,
    })
    .from(sides)
    .innerJoin(messages, eq(messages.id, sides.last))
    .leftJoin(groups, and(eq(sides.type, 'group'), eq(groups.id, sides.cid)))
    .leftJoin(members, and(eq(sides.type, 'normal'), eq(members.uid, sides.cid)))
    .leftJoin(friendships, and(eq(sides.type, 'normal'), eq(friendships.uid, me.uid), eq(friendships.fuid, sides.cid)))
    .where(isListed(me.uid))
    .orderBy(desc(sides.pinned), desc(sides.last))
    .all()
    .map(({ last, pinned, muted, sender, preview, ...row }) => ({
      ...row,
      muted: Number(muted),
      istop: Number(pinned),
      nicknametext: row.type === 'group' ? groupSender(data, me, sender, row.cid) : '',
      message: preview,
      is_s: 0,
      is_operator: 0,
      dateline: row.addtime,
      datetime: '',
      url: `dialog/index?cid=${row.cid}&type=${row.type}`,
      last_message_id: last,
    }))
}

/**
 * Gives the preview in a group its prefix, or none if the sender isn't found.
 */
function groupSender(data: Data, me: Member, uid: number, gid: number): string {
  const sender = findMember(data, uid)
  return sender ? `${uid === me.uid ? '我' : nameFor(data, me, sender, gid)}：` : ''
}
