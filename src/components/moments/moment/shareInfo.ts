/*
 * Turns a moment into flat share data, and that data into the card for a chat. The card's `extra`
 * is what the message list goes by to draw it as a shared moment.
 */
import { core } from '@/core'
import { htmlToPlainText } from '@/shared/chat/chatText'
import type { Moment, MomentShareCard, MomentShareInfo } from './moment.dto'
import { normalizePics } from './pictures'

const MAX_TITLE_LENGTH = 100
export const MAX_PICTURES = 9

export const emptyShareInfo = (): MomentShareInfo => ({ title: '', url: '', cover: '', summary: '', pics: '', albumId: 0, fromUser: '', momentNick: '' })

/**
 * `m/3` and `/m/3` give the same result, with one slash after the root. An empty address stays
 * empty, and the share menu relies on that to leave out its link entry.
 */
function absolute(address: string): string {
  const root = core.system.siteroot.replace(/\/$/, '')
  if (!address || !root || /^https?:\/\//i.test(address))
    return address
  return `${root}${address.startsWith('/') ? '' : '/'}${address}`
}

export function shareInfoOf({ id, nickname, content, pics, vid, poster, url }: Moment): MomentShareInfo {
  const pictures = Array.isArray(pics) ? normalizePics(pics).slice(0, MAX_PICTURES) : []
  return {
    title: htmlToPlainText(content).slice(0, MAX_TITLE_LENGTH) || (nickname ? `${nickname}的动态` : '朋友圈动态'),
    summary: `来自${nickname || '好友'}的精彩分享`,
    url: absolute(url),
    cover: pictures[0] ?? (vid > 0 ? poster : ''),
    pics: JSON.stringify(pictures),
    albumId: id,
    fromUser: nickname,
    momentNick: nickname,
  }
}

export function shareCardOf({ title, url, cover, summary, pics, albumId, fromUser, momentNick }: MomentShareInfo): MomentShareCard {
  return { title, url, cover, desc: summary, pics, albumId, fromUser, momentNick, extra: 'share-moment-card', style: 'large' }
}
