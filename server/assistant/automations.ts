import type { Data } from '../base/database'
import type { Member } from '../data/members'
import { and, desc, eq, ne } from 'drizzle-orm'
import { kinds } from '../../src/shared/chat'
import { twoDigits } from '../../src/shared/texts'
import { enter, silence, type Place } from '../chat/conversations'
import { plainText, said, say } from '../chat/messages'
import { escapeText } from '../chat/writing'
import { assistantFeatures, keywordRules } from '../data/assistant'
import { balanceOf } from '../data/accounts'
import { move } from '../money/ledger'
import { findGroup, groupMembers, isManager } from '../data/groups'
import { findMember } from '../data/members'
import { findFriendship } from '../data/relations'
import { isTeenager } from '../members/teenagerMode'
import { bringIn } from '../groups/entry'
import { sendInvitations, sortFriends, TICKETS } from '../groups/invitations'
import { roomIn } from '../groups/levels'
import { acceptFriend, askedForFriendship, befriended, renameFriend } from '../members/relations'
import { claim, packetFor } from '../money/redpackets'
import { activeConfig } from './features'

function write(data: Data, place: Place, text: string) {
  if (!silence(data, place))
    say(data, place, { highmode: kinds.text, message: escapeText(text).replaceAll('\n', '<br>') })
}

/** The reply of the first rule that fits; a rule with a higher priority comes first. */
function answerTo(data: Data, uid: number, message: string, gid: number): string | undefined {
  const own = and(eq(keywordRules.uid, uid), eq(keywordRules.scope, gid ? 'group' : 'private'), eq(keywordRules.enabled, true))
  return data.db.select().from(keywordRules).where(own).orderBy(desc(keywordRules.priority), keywordRules.id).all()
    .find(({ keyword, groups }) => message.includes(keyword) && (!groups.length || groups.includes(gid)))?.reply
}

function answer(data: Data, owner: Member, sender: Member, message: string, gid: number) {
  const reply = activeConfig(data, owner.uid, gid ? 'g_keyword' : 'p_keyword') && answerTo(data, owner.uid, message, gid)
  if (!reply)
    return
  const names: Record<string, string> = { nickname: sender.nickname, uid: String(sender.uid), group_name: gid ? findGroup(data, gid)?.name ?? '' : '' }
  const filled = reply.replace(/\{\{(nickname|uid|group_name)\}\}/g, (_, name: string) => names[name] ?? '')
  write(data, enter(data, owner, gid ? 'group' : 'normal', gid || sender.uid), filled)
}

/** Red packets and questions that somebody else has sent. */
said.on((data, { place, message }) => {
  const sender = findMember(data, message.uid)
  if (!sender)
    return
  const gid = place.group?.id ?? 0
  const readers = gid
    ? data.db.select({ uid: groupMembers.uid }).from(groupMembers).innerJoin(assistantFeatures, and(eq(assistantFeatures.uid, groupMembers.uid), eq(assistantFeatures.enabled, true)))
        .where(and(eq(groupMembers.gid, gid), ne(groupMembers.uid, sender.uid))).groupBy(groupMembers.uid).all().map(({ uid }) => uid)
    : place.peer ? [place.peer.uid] : []
  for (const owner of readers.flatMap(uid => findMember(data, uid) ?? [])) {
    if (message.highmode === kinds.redpacket && activeConfig(data, owner.uid, gid ? 'g_redpacket' : 'p_redpacket'))
      takePacket(data, owner, Number((message.special?.value as { id?: number }).id))
    else if (message.highmode === kinds.text || message.highmode === kinds.plain)
      answer(data, owner, sender, plainText(message.message), gid)
  }
})

function takePacket(data: Data, owner: Member, id: number) {
  if (isTeenager(data, owner.uid))
    return
  const packet = packetFor(data, owner, id)
  // One that somebody else is meant to open, or that was faster, is no trouble.
  if (packet.shares.length && (!packet.touid || packet.touid === owner.uid))
    claim(data, owner, packet)
}

askedForFriendship.on((data, { from, to }) => {
  if (activeConfig(data, to.uid, 'p_auto_accept') && !findFriendship(data, to.uid, from.uid))
    acceptFriend(data, to, from)
})

befriended.on((data, { one, other }) => {
  for (const [me, friend] of [[one, other], [other, one]] as const)
    welcome(data, me, friend)
})

function welcome(data: Data, me: Member, friend: Member) {
  const hello = activeConfig(data, me.uid, 'p_hello')?.hello_text
  if (hello)
    write(data, enter(data, me, 'normal', friend.uid), String(hello))
  const word = activeConfig(data, me.uid, 'p_friend_remark')?.remark_word
  if (word && !findFriendship(data, me.uid, friend.uid)?.remark) {
    const today = new Date()
    renameFriend(data, me, friend, `${friend.nickname}${twoDigits(today.getMonth() + 1)}${twoDigits(today.getDate())}${word}`)
  }
  const { target_gid, force_join_gid } = activeConfig(data, me.uid, 'p_pullgroup') ?? {}
  bringInto(data, me, friend, Number(target_gid), false)
  bringInto(data, me, friend, Number(force_join_gid), true)
}

/** Friends who let themselves be brought in come along at once. The others get an invitation, or are brought in for flow tickets. */
function bringInto(data: Data, me: Member, friend: Member, gid: number, isForced: boolean) {
  const group = gid ? findGroup(data, gid) : undefined
  if (!group || !isManager(data, group, me.uid) || roomIn(data, group) < 1)
    return
  const { free, paid, atLimit } = sortFriends(data, me, group, [friend.uid])
  if (free.length)
    return bringIn(data, group, me, free)
  if (!isForced || atLimit.length)
    return sendInvitations(data, me, group, [...paid, ...atLimit])
  if (!paid.length || isTeenager(data, me.uid) || balanceOf(data, me.uid, 'credit1') < TICKETS * 100)
    return
  move(data, { account: 'credit1', from: me.uid, cents: TICKETS * 100, remark: `好友自动进群：${group.name}` })
  bringIn(data, group, me, paid)
}
