import { kinds } from '../../src/shared/chat'
import type { NewMessage } from '../data/conversations'
import type { Member } from '../data/members'
import type { Call } from '../routing'
import { Refusal, text, whole } from '../routing'
import { sitePicture } from './chatHtml'

const articleLink = /^https?:\/\/mp\.weixin\.qq\.com\/s[/?][^\s"'<>]{1,2048}$/i

/**
 * An article of a WeChat official account as a card. The server doesn't fetch the article, so its title is a general
 * one.
 */
export function articleCard(url: string, me: Member): NewMessage {
  if (!articleLink.test(url))
    throw new Refusal('文章链接无效')
  const value = { style: 'large', type: '', title: '公众号文章', desc: '', cover: '', page: url, url: '', extra: 'share-wechat-article-card', fromUser: me.nickname }
  return { highmode: kinds.linkCard, message: '', special: { type: 'shareinfo', value, simpleContent: '[微信公众号]' } }
}

/** A link as a card. */
export function linkCard({ url, title, desc, cover, avatars, force_group_card, style }: Call['params'], me: Member): NewMessage {
  const page = text(url)
  // A tap on the card opens the link, so it must not run code.
  if (!page || /^(?!https?:)[a-z][\w+.-]*:/i.test(page) || page.length > 2048)
    throw new Refusal('链接无效')
  // Members and groups get the small card.
  const isSmall = whole(force_group_card) || /member[/.](?:index|qrcode)|group[/.]detail/.test(page)
  const value = {
    style: isSmall && text(style) !== 'large' ? 'link' : 'large',
    type: whole(force_group_card) ? 'group' : '',
    title: text(title).slice(0, 200),
    desc: text(desc).slice(0, 500),
    cover: sitePicture(cover),
    page,
    url: '',
    // Derived from the link, so that no other page can pass for a study article.
    extra: /^\/?(?:page-)?commission\/study-article\?/.test(page) ? 'share-study-article-card' : '',
    fromUser: me.nickname,
    avatars: readList(avatars).slice(0, 9).map(sitePicture).filter(Boolean),
  }
  return { highmode: kinds.linkCard, message: '', special: { type: 'shareinfo', value, simpleContent: '[链接]' } }
}

/** Parses a JSON list of texts. */
function readList(value: unknown): string[] {
  try {
    const list: unknown = JSON.parse(text(value) || '[]')
    return Array.isArray(list) ? list.map(text).filter(Boolean) : []
  }
  catch {
    return []
  }
}

/** A member's contact card: it links to their profile or to their WeChat QR code. */
export function memberCard({ uid, nickname, avatar }: Member, isWechat: boolean, me: Member): NewMessage {
  const [page, desc, preview] = isWechat ? ['member/qrcode', 'wxcode', '[微信名片]'] : ['member/index', '', '[Orvane名片]']
  const card = linkCard({ url: `${page}?uid=${uid}`, title: nickname, desc, cover: avatar }, me)
  return { ...card, special: { ...card.special!, simpleContent: preview } }
}
