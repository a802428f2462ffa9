import type { PendingRedpacketItem, PendingReply } from '../../src/pages/index/index/popups/redpackets/redpackets.dto'
import type { PacketRecord, PacketRecords, RedPacketDetail, RedPacketPostData } from '../../src/pages/redpacket/redpacket.dto'
import type { RedPacket } from '../../src/utils/money/redpacket.dto'
import type { Data } from '../base/database'
import type { Member } from '../data/members'
import type { Packet } from '../data/redpackets'
import type { Call, Routes } from '../routing'
import { and, desc, eq, exists, gt, inArray, ne, not, or, sql } from 'drizzle-orm'
import { centsText, toCents } from '../../src/shared/money'
import { staticUrl } from '../base/addresses'
import { now, timeText } from '../base/dates'
import { checkMayPost, openConversation } from '../chat/conversations'
import { nameFor } from '../chat/messages'
import { findGroup, findGroupMember, groupMembers } from '../data/groups'
import { findMember, members } from '../data/members'
import { findClaim, redpacketClaims, redpackets, statusOf } from '../data/redpackets'
import { isTeenager } from '../members/teenagerMode'
import { unrewardedTask } from '../discovery/recommendations'
import { managedGroup } from '../groups/access'
import { createOrder } from '../money/orders'
import { checkReceiver, claimPacket, countReminders, packetFor, packetName, refundPacket } from '../money/redpackets'
import { paged } from '../paging'
import { Refusal, signedIn, success, text, whole } from '../routing'

const MOST_SHARES = 100
const LONGEST_REMARK = 50
const PAGE = 15
const MOST_PENDING = 50

/** Where the packet is to go. */
function targetOf({ data, params }: Call, me: Member) {
  const gid = whole(params.gid)
  const place = openConversation(data, me, gid ? 'group' : 'normal', gid || whole(params.uid))
  checkMayPost(data, place)
  return place
}

/** Lucky bags for a task that leaves the amount to chance. */
const RANDOM_AMOUNTS = [1, 2, 5]

/** The task that a lucky bag to one member is asked for, if any. */
function taskOf({ data, params }: Call, me: Member, peer: Member | undefined) {
  const id = whole(params.task_id)
  return peer && id > 0 ? unrewardedTask(data, me, peer.uid, id) : undefined
}

function form(call: Call): RedPacketPostData {
  const me = signedIn(call)
  const { group, peer } = targetOf(call, me)
  const task = taskOf(call, me, peer)
  return {
    title: task ? '发福袋' : '发红包',
    member: { uid: peer?.uid ?? 0, avatar: peer?.avatar ?? '', nickname: peer ? nameFor(call.data, me, peer) : '' },
    group: { id: group?.id ?? 0, members: group ? call.data.count(groupMembers, { gid: group.id }) : 0, pic: group?.pic ?? '', name: group?.name ?? '' },
    rankpack: Boolean(group),
    maxcounts: group ? MOST_SHARES : 0,
    curcounts: 0,
    shownum: 0,
    fudai_enabled: Boolean(group),
    ...task && { task_type: task.type },
    ...task?.type === 2 && { random_amount_options: RANDOM_AMOUNTS },
  }
}

function readCounts({ params }: Call, word: string): number {
  const counts = whole(params.counts)
  if (counts < 1)
    throw new Refusal(`请填写${word}个数`)
  if (counts > MOST_SHARES)
    throw new Refusal(`${word}数量过多`)
  return counts
}

function post(call: Call) {
  const { data, params } = call
  const me = signedIn(call)
  const { type, cid, group, peer } = targetOf(call, me)
  const task = taskOf(call, me, peer)
  const account = (group ? params.asset === 'netpoints' : task) ? 'network_points' : 'credit2'
  const word = packetName({ account })
  const touid = peer?.uid ?? whole(params.touid)
  if (group && touid && !findGroupMember(data, group.id, touid))
    throw new Refusal('该成员已不在群内')
  const counts = touid ? 1 : readCounts(call, word)
  const cents = toCents(text(params.amount)) ?? 0
  if (cents <= 0)
    throw new Refusal(account === 'credit2' ? '请输入正确的红包金额' : '请输入正确的福袋个数')
  if (task?.type === 2 && !RANDOM_AMOUNTS.includes(cents / 100))
    throw new Refusal('请选择随心福袋数量')
  if (cents < counts)
    throw new Refusal(`每个${word}至少0.01${account === 'credit2' ? '元' : '个'}`)
  const remark = text(params.remark).slice(0, LONGEST_REMARK) || '恭喜发财，大吉大利'
  const { tid } = createOrder(data, {
    uid: me.uid,
    kind: 'redpacket',
    title: `发${word}`,
    summary: `${group?.name ?? nameFor(data, me, peer!)}：${remark}`,
    cover: staticUrl('redpacket.svg'),
    redirect: `dialog/index?cid=${cid}&type=${type}`,
    account,
    cents,
    goods: { gid: group?.id ?? 0, touid, counts, isLucky: whole(params.type) === 1, remark, task: task?.id },
  })
  return success({ tid, message: '创建成功' })
}

function redPacket(data: Data, me: Member, packet: Packet): RedPacket {
  const { id, gid, touid, uid, cents, counts, shares, remark, account } = packet
  const sender = findMember(data, uid)
  return {
    id,
    gid,
    touid,
    uid,
    nickname: sender ? nameFor(data, me, sender, gid) : '',
    avatar: sender?.avatar ?? '',
    status: statusOf(packet),
    amount: centsText(cents),
    balance: centsText(shares.reduce((sum, share) => sum + share, 0)),
    counts,
    remain: shares.length,
    remark,
    service_fee: 0,
    pay_asset: account === 'credit2' ? 'money' : 'netpoints',
  }
}

function detail(call: Call): RedPacketDetail {
  const { data } = call
  const me = signedIn(call)
  const packet = packetFor(data, me, whole(call.params.id))
  const { id, cents, counts, shares, account } = packet
  const own = findClaim(data, packet, me.uid)
  const claims = data.db.select().from(redpacketClaims).innerJoin(members, eq(members.uid, redpacketClaims.uid))
    .where(eq(redpacketClaims.rid, id)).orderBy(desc(redpacketClaims.addtime), desc(sql`${redpacketClaims}.rowid`)).all()
  const taken = claims.reduce((sum, { redpacket_claims }) => sum + redpacket_claims.cents, 0)
  const unit = account === 'credit2' ? '元' : '个'
  return {
    title: '红包详情',
    redpacket: { ...redPacket(data, me, packet), service_fee: (own?.fee ?? 0) / 100 },
    receivers: claims.map(({ redpacket_claims: { cents, addtime }, members: member }) => (
      { avatar: member.avatar, nickname: nameFor(data, me, member, packet.gid), datetime: timeText(addtime), amountGrab: centsText(cents) }
    )),
    received: { id: own ? id : 0, amount: centsText(own ? own.cents - own.fee : 0) },
    grabSummary: shares.length
      ? `已领取${claims.length}/${counts}个，共${centsText(taken)}/${centsText(cents)}${unit}`
      : `${counts}个${packetName(packet)}共${centsText(cents)}${unit}，已领完`,
  }
}

/** For the managers of a group. */
function records(call: Call): PacketRecords {
  const { data, params } = call
  const { me, group } = managedGroup(call)
  const left = sql`json_array_length(${redpackets.shares})`
  const query = data.db.select().from(redpackets).where(and(
    eq(redpackets.gid, group.id),
    whole(params.view) === 1 ? eq(redpackets.uid, me.uid) : undefined,
    [undefined, gt(left, 0), eq(left, 0)][whole(params.grab)],
  )).orderBy(desc(redpackets.id))
  return {
    title: '红包记录',
    records: paged(call, query, PAGE).list.map((packet): PacketRecord => {
      const { id, remark, avatar, nickname, remain, status } = redPacket(data, me, packet)
      return { id, remark, avatar, nickname, remain, status, datetime: timeText(packet.addtime), grabed: Boolean(findClaim(data, packet, me.uid)) }
    }),
  }
}

function sendBack(call: Call) {
  const packet = packetFor(call.data, signedIn(call), whole(call.params.id))
  managedGroup({ ...call, params: { gid: packet.gid } })
  if (statusOf(packet) === 2)
    throw new Refusal('该红包已被领完')
  if (packet.returned)
    throw new Refusal('该红包已退还')
  refundPacket(call.data, packet)
  return success('操作成功！')
}

/** Red packets of others that the member could open. */
function pending(call: Call): PendingReply {
  const { data } = call
  const me = signedIn(call)
  const isMember = inArray(redpackets.gid, data.db.select({ gid: groupMembers.gid }).from(groupMembers).where(eq(groupMembers.uid, me.uid)))
  const own = data.db.select().from(redpacketClaims).where(and(eq(redpacketClaims.rid, redpackets.id), eq(redpacketClaims.uid, me.uid)))
  const unopened = data.db.select().from(redpackets).where(and(
    eq(redpackets.returned, false),
    gt(redpackets.expires, now()),
    ne(redpackets.uid, me.uid),
    sql`json_array_length(${redpackets.shares}) > 0`,
    or(eq(redpackets.touid, me.uid), eq(redpackets.touid, 0)),
    or(eq(redpackets.gid, 0), isMember),
    not(exists(own)),
  )).orderBy(redpackets.expires).limit(MOST_PENDING)
  const waiting = isTeenager(data, me.uid) ? [] : unopened.all()
  const items = waiting.map((packet): PendingRedpacketItem => {
    const { id: rid, mid, gid, uid, expires: expires_at } = packet
    const { nickname: sender_nickname, avatar: sender_avatar, remark } = redPacket(data, me, packet)
    const group = gid ? findGroup(data, gid) : undefined
    const place = group ? { cid: gid, scene: 'group', ctype: 'group', group_avatar: group.pic, group_name: group.name } : { cid: uid, scene: 'normal', ctype: 'normal' }
    return { rid, mid, ...place, sender_avatar, sender_nickname, remark, expires_at }
  })
  return { type: 'success', items, meta: countReminders(data, me, waiting) }
}

export const routes: Routes = {
  'redpacket/post': call => call.method === 'POST' && call.params.redpacketpost === 'true' ? post(call) : form(call),

  /** What the member sees before opening it. */
  'redpacket/show'(call): { redpacket: RedPacket & { hasgrabed: boolean } } {
    const me = signedIn(call)
    const packet = packetFor(call.data, me, whole(call.params.id))
    if (packet.uid !== me.uid)
      checkReceiver(call.data, me, packet)
    return { redpacket: { ...redPacket(call.data, me, packet), hasgrabed: Boolean(findClaim(call.data, packet, me.uid)) } }
  },

  'redpacket/grab'(call) {
    const me = signedIn(call)
    claimPacket(call.data, me, packetFor(call.data, me, whole(call.params.id)))
    return success('领取成功！')
  },

  'redpacket/detail': detail,
  'redpacket/record': records,
  'redpacket/sendback': sendBack,
  'redpacket/pending': pending,
}
