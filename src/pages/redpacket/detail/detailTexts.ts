import { isLuckyBag, packetName } from '@/utils/money/redpacket'
import type { RedPacket } from '@/utils/money/redpacket.dto'

type Packet = Pick<RedPacket, 'pay_asset' | 'gid' | 'status' | 'balance' | 'expire_hidden'>

export function unitOf(packet: Pick<Packet, 'pay_asset' | 'gid'>): string {
  if (!isLuckyBag(packet))
    return '元'
  return packet.gid > 0 ? '个' : '人气福袋'
}

/** Removes trailing zeros from points. Amounts of money are shown as the server formats them. */
export function amountText(packet: Pick<Packet, 'pay_asset'>, amount: string): string {
  const number = Number(amount)
  return isLuckyBag(packet) && Number.isFinite(number) ? String(Math.round(number * 100) / 100) : amount
}

/** The text about unclaimed shares; empty if there is nothing to say. */
export function stateLine(packet: Packet): string {
  if (packet.status === 2 || packet.expire_hidden)
    return ''
  const word = packetName(packet)
  return packet.status === 1
    ? `超过24小时未领取的${word}将自动退还`
    : `${word}已过期，${amountText(packet, packet.balance)}${unitOf(packet)}未领取`
}
