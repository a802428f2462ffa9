import { randomInt } from 'node:crypto'
import { and, eq, gte, lte, sql } from 'drizzle-orm'
import type { ReminderMeta } from '../../src/pages/index/index/popups/redpackets/redpackets.dto'
import { kinds } from '../../src/shared/chat'
import { feeOf } from '../../src/shared/money'
import type { GrabRecord } from '../../src/utils/chat/chat.dto'
import type { Data } from '../base/database'
import { DAY, dayText, now, startOfDay } from '../base/dates'
import { checkMayPost, openConversation } from '../chat/conversations'
import { nameFor, sendMessage } from '../chat/messages'
import { pushMessageUpdate } from '../chat/messageUpdates'
import { isAssisted } from '../data/assistant'
import { messages } from '../data/conversations'
import type { Member } from '../data/members'
import { findMember } from '../data/members'
import type { Order } from '../data/orders'
import type { Packet } from '../data/redpackets'
import { drawChances, findClaim, packetReminders, redpacketClaims, redpackets, redpacketStatus } from '../data/redpackets'
import { siteOf } from '../data/site'
import { rewardTask } from '../discovery/recommendations'
import { Refusal } from '../routing'
import { move, refund } from './ledger'
import { grantTickets } from './ticketGrants'

const LIFETIME = DAY
const DAILY_DRAWS = 3
/** reminders per day for members without an assistant */
const DAILY_REMINDERS = 3

/** The settings that the sender has chosen for a red packet. */
export interface PacketGoods {
  gid: number
  touid: number
  counts: number
  /** shares of random size */
  isLucky: boolean
  remark: string
  /** id of the recommendation task that requires this packet */
  task?: number
}

const sum = (shares: number[]) => shares.reduce((total, share) => total + share, 0)

/** Splits an amount into shares of at least one cent. Random shares have the same expected value in every position. */
export function splitIntoShares(cents: number, counts: number, isLucky: boolean): number[] {
  let rest = cents
  return Array.from({ length: counts }, (_, index) => {
    const others = counts - index - 1
    const even = Math.floor(rest / (others + 1))
    const most = Math.min(2 * even - 1, rest - others)
    const share = !others ? rest : isLucky ? randomInt(1, Math.max(1, most) + 1) : even
    rest -= share
    return share
  })
}

export const packetName = ({ account }: Pick<Packet, 'account'>) => account === 'network_points' ? '福袋' : '红包'

/** Sends a paid red packet to its conversation. */
export function deliverPacket(data: Data, order: Order, { isLucky, task, ...goods }: PacketGoods) {
  if (task)
    rewardTask(data, task)
  const { tid, uid, cents } = order
  const account = order.account === 'network_points' ? 'network_points' : 'credit2'
  const conversation = openConversation(data, findMember(data, uid)!, goods.gid ? 'group' : 'normal', goods.gid || goods.touid)
  // The member may have been muted or blocked since the order.
  checkMayPost(data, conversation)
  const addtime = now()
  const { id, remark } = data.add(redpackets, { ...goods, tid, uid, account, cents, shares: splitIntoShares(cents, goods.counts, isLucky), addtime, expires: addtime + LIFETIME })
  const value = { id, remark, pay_asset: account === 'network_points' ? 'netpoints' : 'money' }
  const message = sendMessage(data, conversation, { highmode: kinds.redpacket, message: '', special: { type: 'redpacket', value, simpleContent: `【Orvane红包】"${remark}"` } })
  data.change(redpackets, { id }, { mid: message.id })
  if (goods.gid && account === 'credit2')
    grantTickets(data, order, goods.gid)
  grantDraw(data, uid)
}

/**
 * Grants a draw for a sent packet, limited per day so that members can't earn draws by sending cents back and forth.
 */
function grantDraw(data: Data, uid: number) {
  const sentToday = data.db.select().from(redpackets).where(and(eq(redpackets.uid, uid), gte(redpackets.addtime, startOfDay()))).all()
  if (sentToday.length <= DAILY_DRAWS)
    data.db.insert(drawChances).values({ uid, chances: 1 }).onConflictDoUpdate({ target: drawChances.uid, set: { chances: sql`${drawChances.chances} + 1` } }).run()
}

/** Finds a packet; throws unless the member takes part in its conversation. */
export function packetFor(data: Data, me: Member, id: number): Packet {
  const packet = data.find(redpackets, { id })
  if (!packet)
    throw new Refusal('红包不存在', { redirect: '' })
  if (packet.gid)
    openConversation(data, me, 'group', packet.gid)
  else if (![packet.uid, packet.touid].includes(me.uid))
    throw new Refusal('红包不存在', { redirect: '' })
  return packet
}

/** Throws if the packet is meant for another member. */
export function checkReceiver(data: Data, me: Member, packet: Packet) {
  const receiver = packet.touid && packet.touid !== me.uid && findMember(data, packet.touid)
  if (receiver)
    throw new Refusal(`该${packetName(packet)}仅限${nameFor(data, me, receiver, packet.gid)}领取`)
}

export function claimPacket(data: Data, me: Member, packet: Packet) {
  const { id, account, tid, uid, shares } = packet
  const word = packetName(packet)
  checkReceiver(data, me, packet)
  if (findClaim(data, packet, me.uid))
    throw new Refusal(`您已领取过该${word}`)
  if (redpacketStatus(packet) === 3)
    throw new Refusal(`该${word}已过期`)
  const [cents, ...rest] = shares
  if (!cents)
    throw new Refusal(`手慢了，该${word}已领完`)
  data.change(redpackets, { id }, { shares: rest })
  const fee = account === 'credit2' && packet.counts === 1 ? feeOf(cents, siteOf(data).redpacketFee) : 0
  data.add(redpacketClaims, { rid: id, uid: me.uid, cents, fee, addtime: now() })
  move(data, { account, to: me.uid, cents: cents - fee, remark: `领取${word}`, tid })
  notifySender(data, me, packet, findMember(data, uid)!)
  // The member may not have claimed it in this chat: an assistant does so by itself.
  const message = data.find(messages, { id: packet.mid })
  if (message)
    pushMessageUpdate(data, message, me)
}

/** Sends the sender a message that the packet was opened. In a group, nobody else is notified. */
function notifySender(data: Data, me: Member, { id, gid, account }: Packet, sender: Member) {
  const grab: GrabRecord = { rid: id, gid, su: sender.uid, sn: sender.nickname, ru: me.uid, rn: me.nickname, ...account === 'network_points' && { asset: 'netpoints' } }
  const line = `RP_GRAB:${encodeURIComponent(JSON.stringify(grab))}`
  const conversation = openConversation(data, me, gid ? 'group' : 'normal', gid || sender.uid)
  sendMessage(data, { ...conversation, recipients: [sender.uid] }, { highmode: kinds.system, message: line, special: { type: 'normal', value: '', simpleContent: line } })
}

export function refundPacket(data: Data, packet: Packet) {
  const { id, account, uid, tid, shares } = packet
  data.change(redpackets, { id }, { returned: true })
  refund(data, { account, to: uid, cents: sum(shares), remark: `${packetName(packet)}退回`, tid })
}

/** Refunds packets that weren't opened in time. */
export function refundExpiredPackets(data: Data) {
  const isOver = and(eq(redpackets.returned, false), lte(redpackets.expires, now()), sql`json_array_length(${redpackets.shares}) > 0`)
  data.transaction(() => data.db.select().from(redpackets).where(isOver).all().forEach(packet => refundPacket(data, packet)))
}

/** Whether the app may show a reminder of these packets. Each packet counts once a day, however often it is shown. */
export function countReminders(data: Data, { uid }: Member, packets: Packet[]): ReminderMeta {
  const day = dayText()
  const quota = DAILY_REMINDERS
  const known = data.rows(packetReminders, { uid, day }).map(({ rid }) => rid)
  const fresh = packets.filter(({ id }) => !known.includes(id))
  const has_subscription = isAssisted(data, uid)
  if (has_subscription || !fresh.length)
    return { can_popup: true, has_subscription, quota, used: known.length }
  const can_popup = known.length < quota
  const counted = fresh.slice(0, Math.max(0, quota - known.length))
  counted.forEach(({ id: rid }) => data.add(packetReminders, { uid, day, rid }))
  return { can_popup, has_subscription, quota, used: known.length + counted.length }
}
