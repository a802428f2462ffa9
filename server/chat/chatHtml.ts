import { STORED_ORIGIN, STATIC_PATH, staticUrl } from '../base/addresses'
import { text } from '../routing'

const plainTags = /^\/?(?:p|br|div|b|strong|i|em|u|s)$/i

const escapeBrackets = (text: string) => text.replace(/</g, '&lt;').replace(/>/g, '&gt;')

/** Escapes plain text for use in HTML. */
export const escapeText = (text: string) => escapeBrackets(text.replace(/&/g, '&amp;'))

/**
 * The cleaned tag of a chat emoji; undefined for other pictures. Those aren't allowed within a text, since their host
 * would learn who reads it.
 */
function chatFace(tag: string): string | undefined {
  const source = /\ssrc="([^"<>\s]+)"/i.exec(tag)?.[1]
  return source && (source.startsWith(staticUrl('')) || source.startsWith(STATIC_PATH)) && /\sclass="[^"]*\blayim-chat-face\b/i.test(tag) ? `<img class="layim-chat-face" src="${source}">` : undefined
}

/**
 * Sanitizes HTML from the chat's editor. Allowed tags are written again without their attributes, and everything else
 * is escaped, so that no script can run in a reader's app.
 */
export function cleanText(html: string): string {
  return html.split(/(<[^<>]*>)/).map((part, index) => {
    if (index % 2 === 0)
      return escapeBrackets(part)
    const name = /^<(\/?\w+)/.exec(part)?.[1] ?? ''
    if (plainTags.test(name))
      return `<${name.toLowerCase()}>`
    if (/^\/?(?:span|font|a)$/i.test(name))
      return ''
    return (name.toLowerCase() === 'img' && chatFace(part)) || escapeBrackets(part)
  }).join('')
}

/**
 * Returns the address if it belongs to this site, otherwise an empty text: another host would learn who reads a card, and
 * when.
 */
export function sitePicture(given: unknown): string {
  const address = text(given)
  return address.length <= 2048 && (address.startsWith(`${STORED_ORIGIN}/`) || /^\/?\w[\w./-]*$/.test(address)) ? address : ''
}

/** An invisible character: a "<" followed by it begins no tag, and the text still reads as it was written. */
const WORD_JOINER = '\u2060'

/** Disables the pictures of other sites in formatted text: their tags are shown as text. */
export const withSitePictures = (html: string) => html.replace(/<(?=ima?ge?\b)[^<>]*>?/gi, (tag) => {
  const isPlain = /^<img(?:\s+[\w-]+="[^"]*")*\s*\/?>$/i.test(tag)
  const sources = [...tag.matchAll(/\ssrc="([^"]*)"/gi)]
  return isPlain && sources.every(([, source]) => sitePicture(source)) ? tag : tag.replace('<', `<${WORD_JOINER}`)
})

/** The text of HTML in one line, as previews show it. */
export const plainText = (html: string) => html
  .replace(/<\/?(?:p|br|div)\b[^<>]*>/gi, ' ')
  .replace(/<[^<>]*>/g, '')
  .replace(/&nbsp;/g, ' ')
  .replace(/&lt;/g, '<')
  .replace(/&gt;/g, '>')
  .replace(/&quot;/g, '"')
  .replace(/&#39;/g, '\'')
  .replace(/&amp;/g, '&')
  .replace(/\s+/g, ' ')
  .trim()
