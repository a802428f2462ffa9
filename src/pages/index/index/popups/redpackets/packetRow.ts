/*
 * Turns a pending red packet into display text: the time left and the row with its title, picture
 * and wish.
 */
import { siteText } from '@/core/siteTexts'
import type { PendingRedpacketItem } from './redpackets.dto'

/** The remaining time of a red packet as text. Both times are in seconds. */
export function timeLeft(expires: number, now: number): string {
  const seconds = Math.floor(expires - now)
  // Expired packets also end up here. From 61 seconds on, whole minutes are shown.
  if (seconds <= 60)
    return '即将过期'
  const minutes = Math.floor(seconds / 60)
  // Rounded down: 11100 seconds are 185 minutes, shown as "3h 5m".
  const time = minutes < 60 ? `${minutes}分钟` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`
  return siteText('text_redpacket_countdown', { time })
}

export function packetRow({ scene, group_avatar, group_name, sender_avatar, sender_nickname, remark }: PendingRedpacketItem) {
  const isGroup = scene === 'group'
  // A wish of blanks counts as none.
  const wish = remark.trim() || '恭喜发财，大吉大利'
  return {
    isGroup,
    avatar: (isGroup && group_avatar) || sender_avatar,
    title: isGroup ? group_name || '群红包' : sender_nickname || '红包',
    remark: isGroup && sender_nickname ? `${sender_nickname}：${wish}` : wish,
  }
}
