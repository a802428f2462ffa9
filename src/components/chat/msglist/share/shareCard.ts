import { normalizePics } from '@/components/moments/moment/pictures'
import type { ChatMessage } from '@/shared/chat'
import { isRecord, textOf, toInteger } from '@/shared/values'

/** A shared link in a chat. Its addresses are untrusted, because another member has sent them. */
export interface ShareCard {
  /** "large" for a picture card */
  style: string
  type: string
  title: string
  desc: string
  cover: string
  /** the page or address that a tap opens; `url` when empty */
  page: string
  url: string
  /** the type of the shared content */
  extra: string
  /** name of the member who shared it */
  fromUser: string
  /** name of the moment's author */
  momentNick: string
  albumId: number
  pics: string[]
  avatars: string[]
}

export function shareCardOf({ special }: ChatMessage): ShareCard {
  const value = isRecord(special.value) ? special.value : {}
  const field = (name: keyof ShareCard) => textOf(value[name]).trim()
  return {
    style: field('style'),
    type: field('type'),
    title: field('title'),
    desc: field('desc'),
    cover: field('cover'),
    page: field('page'),
    url: field('url'),
    extra: field('extra'),
    fromUser: field('fromUser'),
    momentNick: field('momentNick'),
    albumId: toInteger(value.albumId),
    pics: normalizePics(value.pics).slice(0, 9),
    avatars: normalizePics(value.avatars).slice(0, 9),
  }
}

const leadsToCourse = ({ page }: ShareCard) => /group(?:\/|%2F)course-detail/i.test(page)
export const isMoment = ({ extra }: ShareCard) => extra === 'share-moment-card'
export const isArticle = ({ extra }: ShareCard) => extra.includes('share-wechat-article-card')
const isCourse = (card: ShareCard) => card.extra.includes('share-group-course-card') || leadsToCourse(card)
const isGroup = ({ page, type }: ShareCard) => page !== '' && (type === 'group' || /group[/.]detail/.test(page))

export type ShareLook = 'reading' | 'picture' | 'group' | 'call' | 'file' | 'link'

export function lookOf(card: ShareCard): ShareLook {
  const { style, title, extra, page } = card
  if (style === 'large')
    return isMoment(card) || isArticle(card) || isCourse(card) || extra.includes('share-study-article-card') ? 'reading' : 'picture'
  if (isGroup(card))
    return 'group'
  if (['', 'link'].includes(style) && ['语音通话', '视频通话'].includes(title))
    return 'call'
  return page && (extra === 'share-file-card' || page.includes('fileupload')) ? 'file' : 'link'
}

export function shareFromUser(card: ShareCard): string {
  return (isMoment(card) && card.momentNick) || card.fromUser || /来自(.+?)的精彩分享/.exec(card.desc)?.[1] || '好友'
}

export function shareCardTag(card: ShareCard): string {
  if (isMoment(card))
    return `${shareFromUser(card)}的朋友圈动态`
  if (isArticle(card))
    return '微信公众号'
  return isCourse(card) ? '群课程' : '学习中心'
}

/** Id of the shared moment, 0 for none. */
export function momentOf({ albumId, page, url }: ShareCard): number {
  return Math.max(0, albumId || toInteger((/[?&]aid=(\d+)/.exec(page) ?? /[?&]aid=(\d+)/.exec(url))?.[1]))
}

const fileName = (address: string) => address.replace(/[?#].*$/, '').split('/').pop()

/** False when the group has only the default picture. Its members' avatars are shown then. */
export const hasGroupCover = ({ cover }: ShareCard, defaultImage: string) =>
  cover !== '' && (!defaultImage || fileName(cover) !== fileName(defaultImage))
