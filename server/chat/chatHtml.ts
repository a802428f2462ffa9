import { HERE, staticPath, staticUrl } from '../base/addresses'
import { text } from '../routing'

const plainTags = /^\/?(?:p|br|div|b|strong|i|em|u|s)$/i

const escapeBrackets = (text: string) => text.replace(/</g, '&lt;').replace(/>/g, '&gt;')

/** A text as it was typed, to stand within HTML. */
export const escapeText = (text: string) => escapeBrackets(text.replace(/&/g, '&amp;'))

/** A face of the chat: the only picture that stands within a text. One from elsewhere would tell its host who reads. */
function chatFace(tag: string): string | undefined {
  const source = /\ssrc="([^"<>\s]+)"/i.exec(tag)?.[1]
  return source && (source.startsWith(staticUrl('')) || source.startsWith(staticPath)) && /\sclass="[^"]*\blayim-chat-face\b/i.test(tag) ? `<img class="layim-chat-face" src="${source}">` : undefined
}

/**
 * Keeps the line structure and the faces of an editor's text. Each tag is written anew without what it carried,
 * and everything else is text, so nothing that somebody sends by hand can run at a reader's.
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

/** A picture of this site. One from elsewhere would tell its host who reads the card, and when. */
export function sitePicture(given: unknown): string {
  const address = text(given)
  return address.length <= 2048 && (address.startsWith(`${HERE}/`) || /^\/?\w[\w./-]*$/.test(address)) ? address : ''
}

/** Nobody sees it, and a "<" before it begins no tag: who edits the text again finds what they wrote. */
const WORD_JOINER = '\u2060'

/** Formatted text with pictures of this site alone; the tag of any other one is shown instead of followed. */
export const withSitePictures = (html: string) => html.replace(/<(?=ima?ge?\b)[^<>]*>?/gi, (tag) => {
  const isPlain = /^<img(?:\s+[\w-]+="[^"]*")*\s*\/?>$/i.test(tag)
  const sources = [...tag.matchAll(/\ssrc="([^"]*)"/gi)]
  return isPlain && sources.every(([, source]) => sitePicture(source)) ? tag : tag.replace('<', `<${WORD_JOINER}`)
})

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
