/*
 * Turns stored red packets into the records that the app displays: a packet's detail, a group's
 * list and the pending reminders. All three start from the same basic record, which derives
 * balance and remaining count from the unclaimed shares, and then add what their view needs, such
 * as the caller's own claim. The detail and group views don't check access themselves, so callers
 * must do so first. Asking for the pending list also counts reminders, so it writes to the
 * database.
 */
import { and, desc, eq, exists, gt, inArray, ne, not, or, sql } from 'drizzle-orm'
import type { PendingRedpacketItem, PendingReply } from '../../src/pages/index/index/popups/redpackets/redpackets.dto'
import type { PacketRecord, RedPacketDetail } from '../../src/pages/redpacket/redpacket.dto'
import { centsText } from '../../src/shared/money'
import type { RedPacket } from '../../src/utils/money/redpacket.dto'
import type { Data } from '../base/database'
import { now, timeText } from '../base/dates'
import { nameFor } from '../chat/messages'
import type { Group } from '../data/groups'
import { findGroup, groupMembers } from '../data/groups'
import type { Member } from '../data/members'
import { findMember, members } from '../data/members'
import type { Packet } from '../data/redpackets'
import { findClaim, redpacketClaims, redpackets, redpacketStatus } from '../data/redpackets'
import { isTeenager } from '../members/teenagerMode'
import { paged } from '../paging'
import type { Call } from '../routing'
import { whole } from '../routing'
import { countReminders, packetName } from './redpackets'

const PAGE_SIZE = 15
const MAX_PENDING = 50

/**
 * The JSON column keeps only unclaimed shares, since `claimPacket` removes the first one on each
 * claim. Its length is therefore what is left, while `counts` stays at the original number.
 */
const sharesLeft = sql`json_array_length(${redpackets.shares})`

export function redpacketRecord(data: Data, me: Member, packet: Packet): RedPacket {
  const { id, gid, touid, uid, cents, counts, shares, remark, account } = packet
  const sender = findMember(data, uid)
  // A refund only sets `returned`, so balance and remain still show the unclaimed shares
  // afterwards. The fee is 0 here because it depends on the viewer's own claim; `redpacketDetail`
  // fills it in.
  return {
    id,
    gid,
    touid,
    uid,
    nickname: sender ? nameFor(data, me, sender, gid) : '',
    avatar: sender?.avatar ?? '',
    status: redpacketStatus(packet),
    amount: centsText(cents),
    balance: centsText(shares.reduce((sum, share) => sum + share, 0)),
    counts,
    remain: shares.length,
    remark,
    service_fee: 0,
    pay_asset: account === 'credit2' ? 'money' : 'netpoints',
  }
}

/** The packet with everybody who has opened it. */
export function redpacketDetail(data: Data, me: Member, packet: Packet): RedPacketDetail {
  const { id, cents, counts, shares, account } = packet
  const own = findClaim(data, packet, me.uid)
  // Several claims can have the same `addtime`, so the rowid breaks ties and keeps the latest on
  // top.
  const claims = data.db.select().from(redpacketClaims).innerJoin(members, eq(members.uid, redpacketClaims.uid))
    .where(eq(redpacketClaims.rid, id)).orderBy(desc(redpacketClaims.addtime), desc(sql`${redpacketClaims}.rowid`)).all()
  const taken = claims.reduce((sum, { redpacket_claims }) => sum + redpacket_claims.cents, 0)
  const unit = account === 'credit2' ? '元' : '个'
  // With a fee of 5 cents on a claim of 500, the viewer sees a fee of 0.05 and 4.95 received. The
  // receivers and the summary show amounts before the fee.
  return {
    title: '红包详情',
    redpacket: { ...redpacketRecord(data, me, packet), service_fee: (own?.fee ?? 0) / 100 },
    receivers: claims.map(({ redpacket_claims: { cents, addtime }, members: member }) => (
      { avatar: member.avatar, nickname: nameFor(data, me, member, packet.gid), datetime: timeText(addtime), amountGrab: centsText(cents) }
    )),
    received: { id: own ? id : 0, amount: centsText(own ? own.cents - own.fee : 0) },
    grabSummary: shares.length
      ? `已领取${claims.length}/${counts}个，共${centsText(taken)}/${centsText(cents)}${unit}`
      : `${counts}个${packetName(packet)}共${centsText(cents)}${unit}，已领完`,
  }
}

/** The packets of a group, for its managers. `view` 1 filters those of the caller, `grab` 1 open ones and 2 empty ones. */
export function groupRecords(call: Call, me: Member, group: Group): PacketRecord[] {
  const { data, params } = call
  // Drizzle's `and` skips undefined conditions, so a filter that isn't requested drops out. A
  // `grab` of 0 or above 2 selects no condition either.
  const query = data.db.select().from(redpackets).where(and(
    eq(redpackets.gid, group.id),
    whole(params.view) === 1 ? eq(redpackets.uid, me.uid) : undefined,
    [undefined, gt(sharesLeft, 0), eq(sharesLeft, 0)][whole(params.grab)],
  )).orderBy(desc(redpackets.id))
  return paged(call, query, PAGE_SIZE).list.map((packet) => {
    const { id, remark, avatar, nickname, remain, status } = redpacketRecord(data, me, packet)
    return { id, remark, avatar, nickname, remain, status, datetime: timeText(packet.addtime), grabed: Boolean(findClaim(data, packet, me.uid)) }
  })
}

/** Packets from others that the member can still open, the first to expire on top. */
function openPackets(data: Data, { uid }: Member): Packet[] {
  if (isTeenager(data, uid))
    return []
  const isMember = inArray(redpackets.gid, data.db.select({ gid: groupMembers.gid }).from(groupMembers).where(eq(groupMembers.uid, uid)))
  const ownClaim = data.db.select().from(redpacketClaims).where(and(eq(redpacketClaims.rid, redpackets.id), eq(redpacketClaims.uid, uid)))
  // A `touid` of 0 lets anybody in the group open the packet, and a `gid` of 0 marks a private
  // one. Expiry is strict because `refundExpiredPackets` takes packets from the second of
  // `expires` on. Since sorting comes before the limit, the cap drops the packets with the most
  // time left.
  return data.db.select().from(redpackets).where(and(
    eq(redpackets.returned, false),
    gt(redpackets.expires, now()),
    ne(redpackets.uid, uid),
    gt(sharesLeft, 0),
    or(eq(redpackets.touid, uid), eq(redpackets.touid, 0)),
    or(eq(redpackets.gid, 0), isMember),
    not(exists(ownClaim)),
  )).orderBy(redpackets.expires).limit(MAX_PENDING).all()
}

/** The packets that the app reminds the member of, and whether it may still show a reminder today. */
export function pendingRedpackets(data: Data, me: Member): PendingReply {
  const packets = openPackets(data, me)
  const items = packets.map((packet): PendingRedpacketItem => {
    const { id: rid, mid, gid, uid, expires: expires_at } = packet
    const { nickname: sender_nickname, avatar: sender_avatar, remark } = redpacketRecord(data, me, packet)
    const group = gid ? findGroup(data, gid) : undefined
    // A private packet leads to the chat with its sender, and so does one whose group isn't found.
    const place = group ? { cid: gid, scene: 'group', ctype: 'group', group_avatar: group.pic, group_name: group.name } : { cid: uid, scene: 'normal', ctype: 'normal' }
    return { rid, mid, ...place, sender_avatar, sender_nickname, remark, expires_at }
  })
  // Packets not yet counted today use up the member's quota here. The items are returned even when
  // `can_popup` is false.
  return { type: 'success', items, meta: countReminders(data, me, packets) }
}
