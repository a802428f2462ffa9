/*
 * Prepares red packets and lucky bags: one function supplies the form, the other checks what was
 * submitted and creates the order. Both first resolve the conversation and then a possible
 * recommendation task, so they apply the same rules to the same parameters. Whether it is a group
 * or a single peer decides much of the rest: who receives the packet, how many shares it has and
 * which account pays. The order's goods carry these choices on to the time after payment.
 */
import type { RedPacketPostData } from '../../src/pages/redpacket/redpacket.dto'
import { toCents } from '../../src/shared/money'
import { staticUrl } from '../base/addresses'
import { checkMayPost, openConversation } from '../chat/conversations'
import { nameFor } from '../chat/messages'
import { findGroupMember, groupMembers } from '../data/groups'
import type { Member } from '../data/members'
import { unrewardedTask } from '../discovery/recommendations'
import type { Call } from '../routing'
import { Refusal, text, whole } from '../routing'
import { createOrder } from './orders'
import { packetName } from './redpackets'

const MAX_SHARES = 100
const MAX_REMARK_LENGTH = 50

/** Points to choose from when a recommendation task leaves the amount open. */
const randomAmounts = [1, 2, 5]
const RANDOM_TASK = 2

/** The conversation that a call names, if the member may write there. */
function targetOf({ data, params }: Call, me: Member) {
  // A group id takes precedence; the uid is only read when gid is 0.
  const gid = whole(params.gid)
  const conversation = openConversation(data, me, gid ? 'group' : 'normal', gid || whole(params.uid))
  checkMayPost(data, conversation)
  return conversation
}

/** The recommendation task that the lucky bag belongs to, if any. */
function taskOf({ data, params }: Call, me: Member, peer: Member | undefined) {
  // Tasks concern one peer. In a group, or without a positive id, there is no task.
  const id = whole(params.task_id)
  return peer && id > 0 ? unrewardedTask(data, me, peer.uid, id) : undefined
}

/** The data of the page on which a member creates a red packet. */
export function redpacketForm(call: Call, me: Member): RedPacketPostData {
  const { group, peer } = targetOf(call, me)
  const task = taskOf(call, me, peer)
  return {
    title: task ? '发福袋' : '发红包',
    member: { uid: peer?.uid ?? 0, avatar: peer?.avatar ?? '', nickname: peer ? nameFor(call.data, me, peer) : '' },
    group: { id: group?.id ?? 0, members: group ? call.data.count(groupMembers, { gid: group.id }) : 0, pic: group?.pic ?? '', name: group?.name ?? '' },
    rankpack: Boolean(group),
    maxcounts: group ? MAX_SHARES : 0,
    curcounts: 0,
    shownum: 0,
    fudai_enabled: Boolean(group),
    ...task && { task_type: task.type },
    ...task?.type === RANDOM_TASK && { random_amount_options: randomAmounts },
  }
}

/**
 * Only needed for group packets that aren't meant for one member; with a receiver, the count is
 * fixed at 1.
 */
function readCounts({ params }: Call, word: string): number {
  const counts = whole(params.counts)
  if (counts < 1)
    throw new Refusal(`请填写${word}个数`)
  if (counts > MAX_SHARES)
    throw new Refusal(`${word}数量过多`)
  return counts
}

/** Creates the order for a red packet or lucky bag, which is sent once it is paid. Returns its number. */
export function orderRedpacket(call: Call, me: Member): string {
  const { data, params } = call
  const { type, cid, group, peer } = targetOf(call, me)
  const task = taskOf(call, me, peer)
  // In a group the sender picks the account through the asset parameter. In a private chat the
  // task decides: with one it is a lucky bag paid in points, without one a red packet paid from
  // the balance.
  const account = (group ? params.asset === 'netpoints' : task) ? 'network_points' : 'credit2'
  const word = packetName({ account })
  // A private chat has its peer as the receiver, whatever the request says. In a group, a touid
  // names one member, and 0 means that the packet isn't reserved.
  const touid = peer?.uid ?? whole(params.touid)
  if (group && touid && !findGroupMember(data, group.id, touid))
    throw new Refusal('该成员已不在群内')
  const counts = touid ? 1 : readCounts(call, word)
  // An amount that can't be converted counts as 0 and is refused by the next check.
  const cents = toCents(text(params.amount)) ?? 0
  if (cents <= 0)
    throw new Refusal(account === 'credit2' ? '请输入正确的红包金额' : '请输入正确的福袋个数')
  // The options are whole points but the amount is in hundredths: 200 matches the option 2,
  // whereas 150 gives 1.5 and is refused.
  if (task?.type === RANDOM_TASK && !randomAmounts.includes(cents / 100))
    throw new Refusal('请选择随心福袋数量')
  // Each share needs at least one hundredth, so 10 shares require an amount of 0.10 or more.
  if (cents < counts)
    throw new Refusal(`每个${word}至少0.01${account === 'credit2' ? '元' : '个'}`)
  // The greeting is used when the remark is empty; longer remarks are cut, not refused.
  const remark = text(params.remark).slice(0, MAX_REMARK_LENGTH) || '恭喜发财，大吉大利'
  return createOrder(data, {
    uid: me.uid,
    kind: 'redpacket',
    title: `发${word}`,
    summary: `${group?.name ?? nameFor(data, me, peer!)}：${remark}`,
    cover: staticUrl('redpacket.svg'),
    redirect: `dialog/index?cid=${cid}&type=${type}`,
    account,
    cents,
    goods: { gid: group?.id ?? 0, touid, counts, isLucky: whole(params.type) === 1, remark, task: task?.id },
  }).tid
}
