/*
 * Acts for members whose assistant is switched on, in response to events from other modules. A new
 * message can lead to a claimed red packet or a keyword reply, a friend request to its acceptance,
 * and a new friendship to a greeting, a remark and a place in a group. The listeners are
 * registered when the module is loaded. Each action first asks activeConfig for the settings of
 * its feature and does nothing without them, so features work independently of each other.
 */
import { and, desc, eq, ne } from 'drizzle-orm'
import { kinds } from '../../src/shared/chat'
import { twoDigits } from '../../src/shared/timeText'
import type { Data } from '../base/database'
import { escapeText, plainText } from '../chat/chatHtml'
import { type Conversation, openConversation, postingRestriction } from '../chat/conversations'
import { messageSent, sendMessage } from '../chat/messages'
import { balanceOf } from '../data/accounts'
import { assistantFeatures, keywordRules } from '../data/assistant'
import { findGroup, groupMembers, isManager } from '../data/groups'
import type { Member } from '../data/members'
import { findMember } from '../data/members'
import { findFriendship } from '../data/relations'
import { freePlaces } from '../groups/groupLimits'
import { classifyFriends, TICKETS_PER_FRIEND } from '../groups/joining/friends'
import { sendInvitations } from '../groups/joining/invitations'
import { addFriends } from '../groups/joining/joinGroup'
import { acceptFriend, friendRequested, friendshipMade, renameFriend } from '../members/relations'
import { isTeenager } from '../members/teenagerMode'
import { move } from '../money/ledger'
import { claimPacket, packetFor } from '../money/redpackets'
import { activeConfig } from './features'

function sendText(data: Data, conversation: Conversation, text: string) {
  // Skips the message silently where the owner may not post. Escaping comes before the line breaks
  // are replaced, as the `<br>` tags would otherwise be escaped too.
  if (!postingRestriction(data, conversation))
    sendMessage(data, conversation, { highmode: kinds.text, message: escapeText(text).replaceAll('\n', '<br>') })
}

/** The reply of the matching keyword rule with the highest priority. */
function matchingReply(data: Data, uid: number, message: string, gid: number): string | undefined {
  const own = and(eq(keywordRules.uid, uid), eq(keywordRules.scope, gid ? 'group' : 'private'), eq(keywordRules.enabled, true))
  // Priority 5 is tried before 0, and the older rule wins a tie. A rule without groups applies to
  // every group; private messages have gid 0. The keyword may stand anywhere in the message and
  // must match its case.
  return data.db.select().from(keywordRules).where(own).orderBy(desc(keywordRules.priority), keywordRules.id).all()
    .find(({ keyword, groups }) => message.includes(keyword) && (!groups.length || groups.includes(gid)))?.reply
}

function replyByKeyword(data: Data, owner: Member, sender: Member, message: string, gid: number) {
  // Without an active feature the rules aren't even read.
  const reply = activeConfig(data, owner.uid, gid ? 'g_keyword' : 'p_keyword') && matchingReply(data, owner.uid, message, gid)
  if (!reply)
    return
  const names: Record<string, string> = { nickname: sender.nickname, uid: String(sender.uid), group_name: gid ? findGroup(data, gid)?.name ?? '' : '' }
  // The replacement is a function so that a `$` in a nickname is inserted as it is. The text is
  // filled in one pass, so a nickname that looks like a placeholder isn't replaced again. Escaping
  // happens later, in sendText, and covers the inserted names.
  const filled = reply.replace(/\{\{(nickname|uid|group_name)\}\}/g, (_, name: string) => names[name] ?? '')
  sendText(data, openConversation(data, owner, gid ? 'group' : 'normal', gid || sender.uid), filled)
}

// Claims red packets and replies to messages of others.
messageSent.on((data, { target, message }) => {
  const sender = findMember(data, message.uid)
  if (!sender)
    return
  const gid = target.group?.id ?? 0
  // In a group, only members with some enabled feature are considered, which spares looking up
  // everybody. The join gives one row per enabled feature, and without the grouping a member with
  // three features would answer three times. Whether the right feature is active is checked later
  // for each owner.
  const readers = gid
    ? data.db.select({ uid: groupMembers.uid }).from(groupMembers).innerJoin(assistantFeatures, and(eq(assistantFeatures.uid, groupMembers.uid), eq(assistantFeatures.enabled, true)))
        .where(and(eq(groupMembers.gid, gid), ne(groupMembers.uid, sender.uid))).groupBy(groupMembers.uid).all().map(({ uid }) => uid)
    : target.peer ? [target.peer.uid] : []
  for (const owner of readers.flatMap(uid => findMember(data, uid) ?? [])) {
    // A red packet whose feature is off reaches neither branch, since the second one takes only
    // text.
    if (message.highmode === kinds.redpacket && activeConfig(data, owner.uid, gid ? 'g_redpacket' : 'p_redpacket'))
      claimPacketFor(data, owner, Number((message.special?.value as { id?: number }).id))
    else if (message.highmode === kinds.text || message.highmode === kinds.plain)
      replyByKeyword(data, owner, sender, plainText(message.message), gid)
  }
})

function claimPacketFor(data: Data, owner: Member, id: number) {
  // Only claiming money stops in teenager mode; keyword replies continue.
  if (isTeenager(data, owner.uid))
    return
  const packet = packetFor(data, owner, id)
  // Skips packets that are empty or meant for another member.
  if (packet.shares.length && (!packet.touid || packet.touid === owner.uid))
    claimPacket(data, owner, packet)
}

friendRequested.on((data, { from, to }) => {
  // A request between members who are friends already needs no acceptance, which would announce
  // the friendship again.
  if (activeConfig(data, to.uid, 'p_auto_accept') && !findFriendship(data, to.uid, from.uid))
    acceptFriend(data, to, from)
})

friendshipMade.on((data, { one, other }) => {
  // Runs once in each direction, as both friends may have an assistant with its own settings.
  for (const [me, friend] of [[one, other], [other, one]] as const)
    welcome(data, me, friend)
})

function welcome(data: Data, me: Member, friend: Member) {
  const hello = activeConfig(data, me.uid, 'p_hello')?.hello_text
  if (hello)
    sendText(data, openConversation(data, me, 'normal', friend.uid), String(hello))
  const word = activeConfig(data, me.uid, 'p_friend_remark')?.remark_word
  // A remark that exists already is kept.
  if (word && !findFriendship(data, me.uid, friend.uid)?.remark) {
    const today = new Date()
    // getMonth counts from 0, hence the 1. On 5 March, 小满 with the word 客户 becomes 小满0305客户.
    renameFriend(data, me, friend, `${friend.nickname}${twoDigits(today.getMonth() + 1)}${twoDigits(today.getDate())}${word}`)
  }
  // Without settings both ids are undefined, which Number turns into NaN, and addToGroup returns
  // at once for that.
  const { target_gid, force_join_gid } = activeConfig(data, me.uid, 'p_pullgroup') ?? {}
  addToGroup(data, me, friend, Number(target_gid), false)
  addToGroup(data, me, friend, Number(force_join_gid), true)
}

/**
 * Adds a friend to a group if they allow it. Otherwise they get an invitation or, with `isForced`, are added for flow
 * tickets.
 */
function addToGroup(data: Data, me: Member, friend: Member, gid: number, isForced: boolean) {
  const group = gid ? findGroup(data, gid) : undefined
  // Checked at the time of use, because the owner may have lost the manager role or the group may
  // have filled up since the settings were saved.
  if (!group || !isManager(data, group, me.uid) || freePlaces(data, group) < 1)
    return
  // Only one friend is passed, so the lists serve to tell which case applies: free to add, addable
  // for tickets, or at a limit.
  const { free, paid, atLimit } = classifyFriends(data, me, group, [friend.uid])
  if (free.length)
    return addFriends(data, group, me, free)
  // At a limit even `isForced` leads to an invitation and costs nothing.
  if (!isForced || atLimit.length)
    return sendInvitations(data, me, group, [...paid, ...atLimit])
  // Checks the balance beforehand, so that too few tickets end this quietly instead of raising a
  // refusal inside the friendship event.
  if (!paid.length || isTeenager(data, me.uid) || balanceOf(data, me.uid, 'credit1') < TICKETS_PER_FRIEND * 100)
    return
  // Payment comes first: if it throws, the friend isn't added.
  move(data, { account: 'credit1', from: me.uid, cents: TICKETS_PER_FRIEND * 100, remark: `好友自动进群：${group.name}` })
  addFriends(data, group, me, paid)
}
