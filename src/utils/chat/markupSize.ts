import { htmlToPlainText } from '@/shared/chat/chatText'
import { stripTags } from '@/shared/chat/markup'

/** A text with so few tags stays small, however they are nested. */
const FEW_TAGS = 20
const FEW_CHARACTERS = 5000
const MAX_DEPTH = 100
/** Drawing so many elements at once keeps a slow phone busy for one and a half seconds. */
const MAX_TOGETHER = 3000
/** The weight that a text in view may have however short it is: a screen holds some ten of them. */
const LIGHT = 300
const MAX_BREAKS = 1000

const attributes = '(?:\\s+[\\w-]+="[^"<>]*")*\\s*/?'
const formatting = 'a|b|big|code|em|font|i|nobr|s|small|strike|strong|tt|u'
const finished = new RegExp(`<(${formatting}|span)${attributes}>[^<]*</\\1>|<(?:br|img)${attributes}>`, 'gi')
const unfinished = new RegExp(`<(?:${formatting}|table)\\b`, 'i')

const isSmall = (html: string) => !html.includes('<') || (html.length < FEW_CHARACTERS && html.split('<', FEW_TAGS + 1).length <= FEW_TAGS)

/**
 * Whether the browser may add elements that aren't written in the HTML. It completes tables, and it repeats formatting in
 * each paragraph that begins before the formatting has ended.
 */
function mayGrow(html: string): boolean {
  let rest = html
  for (let depth = 0; depth < 6; depth++)
    rest = rest.replace(finished, '')
  return unfinished.test(rest)
}

function depthOf(element: Element | null | undefined): number {
  let depth = 0
  for (let outer = element; outer; outer = outer.parentElement)
    depth++
  return depth
}

/**
 * The number of elements that the browser makes of the HTML; Infinity above the limit. Parses piece by piece, because a
 * single paragraph can already become thousands, in a document that runs no scripts and loads nothing.
 */
function countParsed(html: string, limit: number): number {
  const page = document.implementation.createHTMLDocument()
  page.open()
  page.write('<!doctype html><body>')
  const elements = page.getElementsByTagName('*')
  for (let at = 0; at < html.length; at += 128) {
    page.write(html.slice(at, at + 128))
    if (elements.length > limit || depthOf(elements[elements.length - 1]) > MAX_DEPTH)
      return Infinity
  }
  return elements.length
}

/** What the phone has to do for the HTML, in elements; Infinity if ordinary texts of this length take less. */
function weigh(html: string): number {
  const limit = Math.max(1500, html.length / 20)
  const [begins = 0, ends = 0] = [/<[a-z!?]/gi, /<\//g].map(tag => html.match(tag)?.length)
  const written = Math.max(begins, ends)
  const elements = written <= limit && mayGrow(html) ? countParsed(html, limit) : written
  const pictures = new Set(html.match(/\bsrc\s*=[^\s>]+/gi)).size
  // A picture that has to be loaded takes as long as several elements, and attributes take time, too.
  const weight = elements + 4 * pictures
  if (weight > limit)
    return Infinity
  const names = html.replace(/"[^"<>]*"/g, '')
  return weight + (names.length - stripTags(names).length) / 30
}

/** Whether parsing the HTML would take too long. Ask before members' HTML is parsed. */
export function isTooLarge(html: string): boolean {
  return !isSmall(html) && weigh(html) === Infinity
}

let together = 0

/**
 * Whether the HTML can be drawn as it is, beside the others that are drawn within the same second. If not, ask again with
 * the height (px) of its plain text when that comes into view: a page may hold hundreds of texts, a screen only few long ones.
 */
export function isDrawable(html: string, seenHeight = 0): boolean {
  if (isSmall(html))
    return true
  const weight = weigh(html)
  if (weight === Infinity || (together && together + weight > MAX_TOGETHER && weight > (seenHeight && Math.max(LIGHT, seenHeight))))
    return false
  if (!together)
    setTimeout(() => { together = 0 }, 1000)
  together += weight
  return true
}

/** The text with at most a thousand line breaks; the others become spaces. */
export function limitBreaks(text: string): string {
  let breaks = 0
  return text.replace(/\n/g, written => breaks++ < MAX_BREAKS ? written : ' ')
}

/** What is shown in place of HTML that is too large. */
export const withoutMarkup = (html: string) => limitBreaks(htmlToPlainText(html))
