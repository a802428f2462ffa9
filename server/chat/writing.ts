import type { NewMessage } from '../data/conversations'
import type { Member } from '../data/members'
import type { Call } from '../routing'
import type { Place } from './conversations'
import { kinds } from '../../src/shared/chat'
import { STORED_ORIGIN, STATIC_PATH, staticUrl } from '../base/addresses'
import { isManager } from '../data/groups'
import { type Upload, uploads } from '../data/uploads'
import { isFields, Refusal, text, whole } from '../routing'
import { mediaType } from '../site/uploads'
import { plainText } from './messages'

const LONGEST_TEXT = 5000
const LONGEST_HTML = 50_000
const LONGEST_QUOTE = 500
const LONGEST_VOICE = 180
const LONGEST_NAME = 200

const articleLink = /^https?:\/\/mp\.weixin\.qq\.com\/s[/?][^\s"'<>]{1,2048}$/i

/** The kinds that a member may write, the uploads with the family of their file. */
const families: Record<number, string> = { [kinds.plain]: 'text', [kinds.text]: 'text', [kinds.video]: 'video/', [kinds.image]: 'image/', [kinds.voice]: 'audio/' }

const plainTags = /^\/?(?:p|br|div|b|strong|i|em|u|s)$/i

const escape = (text: string) => text.replace(/</g, '&lt;').replace(/>/g, '&gt;')

/** A text as it was typed, to stand within HTML. */
export const escapeText = (text: string) => escape(text.replace(/&/g, '&amp;'))

/** A face of the chat: the only picture that stands within a text. One from elsewhere would tell its host who reads. */
function face(tag: string): string | undefined {
  const source = /\ssrc="([^"<>\s]+)"/i.exec(tag)?.[1]
  return source && (source.startsWith(staticUrl('')) || source.startsWith(STATIC_PATH)) && /\sclass="[^"]*\blayim-chat-face\b/i.test(tag) ? `<img class="layim-chat-face" src="${source}">` : undefined
}

/**
 * Keeps the line structure and the faces of an editor's text. Each tag is written anew without what it carried,
 * and everything else is text, so nothing that somebody sends by hand can run at a reader's.
 */
export function cleanText(html: string): string {
  return html.split(/(<[^<>]*>)/).map((part, index) => {
    if (index % 2 === 0)
      return escape(part)
    const name = /^<(\/?\w+)/.exec(part)?.[1] ?? ''
    if (plainTags.test(name))
      return `<${name.toLowerCase()}>`
    if (/^\/?(?:span|font|a)$/i.test(name))
      return ''
    return (name.toLowerCase() === 'img' && face(part)) || escape(part)
  }).join('')
}

function readText(value: unknown): string {
  const html = text(value)
  if (html.length > LONGEST_HTML || plainText(html).length > LONGEST_TEXT)
    throw new Refusal('消息内容过长')
  const message = cleanText(html)
  if (!plainText(message) && !message.includes('<img'))
    throw new Refusal('不能发送空白消息')
  return message
}

function readUpload({ params, data }: Call, family: string) {
  const upload = data.find(uploads, { path: text(params.message) })
  if (!upload || !mediaType(upload.path).startsWith(family))
    throw new Refusal('文件不存在，请重新上传')
  const { id, path, poster } = upload
  return { message: path, poster, ...family === 'video/' && { vid: id }, ...withSize(upload) }
}

/** Pictures and videos keep their place in the chat before they have arrived. */
export const withSize = ({ width, height }: Pick<Upload, 'width' | 'height'>) => width ? { special: { type: 'normal', value: '', width, height } } : undefined

/** A place that a member has chosen on the map. */
export function readPlace({ params }: Call): NewMessage {
  const given = isFields(params.data) ? params.data : {}
  const [latitude, longitude] = [given.latitude, given.longitude].map(Number)
  const [name, address] = [given.name, given.address].map(value => text(value).slice(0, LONGEST_NAME))
  if (!name || !(Math.abs(latitude!) <= 90) || !(Math.abs(longitude!) <= 180))
    throw new Refusal('获取位置失败')
  const value = { name, address, latitude, longitude, cover: staticUrl('images/img_location.jpg') }
  return { highmode: kinds.location, message: '', special: { type: 'location', value, simpleContent: `[位置]${name}` } }
}

/** An article of an official account as a card. The server doesn't look into it, so the card has no title of its own. */
export function articleCard(url: string, me: Member): NewMessage {
  if (!articleLink.test(url))
    throw new Refusal('文章链接无效')
  const value = { style: 'large', type: '', title: '公众号文章', desc: '', cover: '', page: url, url: '', extra: 'share-wechat-article-card', fromUser: me.nickname }
  return { highmode: kinds.linkCard, message: '', special: { type: 'shareinfo', value, simpleContent: '[微信公众号]' } }
}

/** A picture of this site. One from elsewhere would tell its host who reads the card, and when. */
export function sitePicture(given: unknown): string {
  const address = text(given)
  return address.length <= 2048 && (address.startsWith(`${STORED_ORIGIN}/`) || /^\/?\w[\w./-]*$/.test(address)) ? address : ''
}

/** Nobody sees it, and a "<" before it begins no tag: who edits the text again finds what they wrote. */
const WORD_JOINER = '\u2060'

/** Formatted text with pictures of this site alone; the tag of any other one is shown instead of followed. */
export const withSitePictures = (html: string) => html.replace(/<(?=ima?ge?\b)[^<>]*>?/gi, (tag) => {
  const isPlain = /^<img(?:\s+[\w-]+="[^"]*")*\s*\/?>$/i.test(tag)
  const sources = [...tag.matchAll(/\ssrc="([^"]*)"/gi)]
  return isPlain && sources.every(([, source]) => sitePicture(source)) ? tag : tag.replace('<', `<${WORD_JOINER}`)
})

/** A link as a card. */
export function linkCard({ url, title, desc, cover, avatars, force_group_card, style }: Call['params'], me: Member): NewMessage {
  const page = text(url)
  // Whoever taps the card follows it.
  if (!page || /^(?!https?:)[a-z][\w+.-]*:/i.test(page) || page.length > 2048)
    throw new Refusal('链接无效')
  // The small card introduces somebody, or a group.
  const isSmall = whole(force_group_card) || /member[/.](?:index|qrcode)|group[/.]detail/.test(page)
  const value = {
    style: isSmall && text(style) !== 'large' ? 'link' : 'large',
    type: whole(force_group_card) ? 'group' : '',
    title: text(title).slice(0, 200),
    desc: text(desc).slice(0, 500),
    cover: sitePicture(cover),
    page,
    url: '',
    // By where it leads: nobody can give another page the learning centre's name.
    extra: /^\/?(?:page-)?commission\/study-article\?/.test(page) ? 'share-study-article-card' : '',
    fromUser: me.nickname,
    avatars: readList(avatars).slice(0, 9).map(sitePicture).filter(Boolean),
  }
  return { highmode: kinds.linkCard, message: '', special: { type: 'shareinfo', value, simpleContent: '[链接]' } }
}

/** A list that travels as JSON text. */
function readList(value: unknown): string[] {
  try {
    const list: unknown = JSON.parse(text(value) || '[]')
    return Array.isArray(list) ? list.map(text).filter(Boolean) : []
  }
  catch {
    return []
  }
}

/** Somebody to get to know: their page here, or the code of their WeChat account. */
export function memberCard({ uid, nickname, avatar }: Member, isWechat: boolean, me: Member): NewMessage {
  const [page, desc, preview] = isWechat ? ['member/qrcode', 'wxcode', '[微信名片]'] : ['member/index', '', '[Orvane名片]']
  const card = linkCard({ url: `${page}?uid=${uid}`, title: nickname, desc, cover: avatar }, me)
  return { ...card, special: { ...card.special!, simpleContent: preview } }
}

/** The message that a member posts; what it lacks stays out. */
export function readMessage(call: Call, { type, me, group }: Place): NewMessage {
  const { params } = call
  const highmode = params.highmode === undefined ? 0 : Number(params.highmode)
  const family = Number.isInteger(highmode) ? families[highmode] : undefined
  if (!family)
    throw new Refusal('不支持的消息类型')
  const quote = text(params.quote).slice(0, LONGEST_QUOTE)
  const at = text(params.at)
  if (group && at === 'all' && !isManager(call.data, group, me.uid))
    throw new Refusal('只有群主和管理员可以@所有人')
  return {
    highmode,
    ...family === 'text' ? { message: readText(params.message) } : readUpload(call, family),
    ...quote && { quote, quotemid: whole(params.quotemid) },
    ...type === 'group' && at.length <= LONGEST_TEXT && /^(?:all|\d+(?:,\d+)*)$/.test(at) && { at },
    ...highmode === kinds.voice && { yuyintime: Math.min(LONGEST_VOICE, Math.max(0, Math.floor(whole(params.yuyintime) / 1000))) },
  }
}
