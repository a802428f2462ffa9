import { decodeEntities, stripTags } from '@/shared/chat/markup'
import { isDrawable, isTooLarge, withoutMarkup } from './markupSize'
import { isMedia, OpenElements, tokens } from './markupTokens'
import { findMeetings, MAX_MEETINGS_PER_MESSAGE, normalizeLineEndings, type Segment } from './meetingNumbers'

/** One visible line of a message. */
export interface MeetingLine {
  text: string
  /** the line's HTML with every element closed; empty for plain text */
  html: string
  isHtml: boolean
  blank: boolean
  hasMeeting: boolean
  segments: Segment[]
}

type Line = Omit<MeetingLine, 'hasMeeting' | 'segments'>

const blankLine: Line = { text: '', html: '', isHtml: true, blank: true }

export function hasHtmlMarkup(text: unknown): boolean {
  return /<[a-z!/]/i.test(String(text ?? ''))
}

/** Splits HTML at its line breaks. Elements that are open at a break are closed and opened again in the next line. */
function splitLines(fragment: string): Line[] {
  const lines: Line[] = []
  const open = new OpenElements()
  let text = ''
  let html = ''
  let hasMedia = false

  function endLine() {
    const line = decodeEntities(text)
    lines.push({ text: line, html: html + open.closing, isHtml: true, blank: !line.trim() && !hasMedia })
    text = ''
    html = open.opening
    hasMedia = false
  }

  for (const token of tokens(fragment)) {
    if (token.name === 'br') {
      endLine()
      continue
    }
    if (token.kind !== 'text') {
      html += token.markup
      open.follow(token)
      hasMedia ||= isMedia(token)
      continue
    }
    const [first = '', ...more] = token.markup.split('\n')
    text += first
    html += first
    for (const piece of more) {
      endLine()
      text += piece
      html += piece
    }
  }
  endLine()
  return lines
}

function lineBreaks(markup: string): number {
  return markup.match(/<br\b/gi)?.length ?? 0
}

/** Whether the HTML has no visible content. */
function isEmpty(markup: string): boolean {
  return !decodeEntities(stripTags(markup)).trim() && !/<(?:canvas|embed|image|img|svg|video|audio)\b/i.test(markup)
}

function looseLines(fragment: string): Line[] {
  if (!fragment.trim())
    return []
  const onlyBreaks = !fragment.replace(/<br\s*(?:\/\s*)?>/gi, '').trim()
  return onlyBreaks ? Array.from({ length: lineBreaks(fragment) }, () => blankLine) : splitLines(fragment)
}

interface Block { start: number, end: number, content: string }

/** The <p> and <div> elements, each up to the first closing tag of the same name. */
function blocksOf(markup: string): Block[] {
  const blocks: Block[] = []
  const opening = /<(p|div)(?=[\s/>])[^<>]*>/gi
  const closing = { p: /<\/p\s*>/gi, div: /<\/div\s*>/gi }
  const unclosed = new Set<string>()
  for (let match = opening.exec(markup); match; match = opening.exec(markup)) {
    const name = match[1]?.toLowerCase() === 'p' ? 'p' : 'div'
    if (unclosed.has(name))
      continue
    closing[name].lastIndex = opening.lastIndex
    const end = closing[name].exec(markup)
    if (!end) {
      unclosed.add(name)
      continue
    }
    blocks.push({ start: match.index, end: closing[name].lastIndex, content: markup.slice(opening.lastIndex, end.index) })
    opening.lastIndex = closing[name].lastIndex
  }
  return blocks
}

function blockLines(content: string): Line[] {
  if (/<(?:p|div)(?=[\s/>])/i.test(content))
    return markupLines(content)
  return isEmpty(content) && lineBreaks(content) <= 1 ? [blankLine] : splitLines(content)
}

function markupLines(markup: string): Line[] {
  const blocks = blocksOf(markup)
  if (!blocks.length)
    return splitLines(markup)
  let at = 0
  const lines = blocks.flatMap(({ start, end, content }) => {
    const before = looseLines(markup.slice(at, start))
    at = end
    return [...before, ...blockLines(content)]
  })
  return [...lines, ...looseLines(markup.slice(at))]
}

function plainLines(text: string): Line[] {
  return text.split('\n').map(line => ({ text: line, html: '', isHtml: false, blank: !line.trim() }))
}

/**
 * Restores the formatting of a line whose plain text was split into segments. Undefined when text and HTML don't match.
 * Meeting links have no formatting, but pictures inside them are kept.
 */
function withMarkup(html: string, plain: Segment[]): Segment[] | undefined {
  const result: Segment[] = []
  const open = new OpenElements()
  const remaining = [...plain]
  let segment = remaining.shift()
  let rest = segment?.text ?? ''
  let text = ''
  let markup = ''
  let hasMedia = false

  function endPiece(isMeeting = segment?.type === 'meeting') {
    if (isMeeting && segment?.type === 'meeting' && text)
      result.push({ ...segment, text, raw: text })
    else if (!isMeeting && (text || hasMedia))
      result.push({ type: 'html', text, html: markup + open.closing })
    text = ''
    markup = open.opening
    hasMedia = false
  }

  for (const token of tokens(html)) {
    if (token.kind !== 'text') {
      if (isMedia(token) && segment?.type === 'meeting') {
        endPiece()
        hasMedia = true
        markup += token.markup
        endPiece(false)
        continue
      }
      markup += token.markup
      open.follow(token)
      hasMedia ||= isMedia(token)
      continue
    }
    for (const unit of token.markup.match(/&#?\w+;|[^]/gu) ?? []) {
      const value = decodeEntities(unit)
      if (!segment || !rest.startsWith(value))
        return undefined
      text += value
      markup += unit
      rest = rest.slice(value.length)
      if (!rest) {
        endPiece()
        segment = remaining.shift()
        rest = segment?.text ?? ''
      }
    }
  }
  if (segment)
    return undefined
  endPiece(false)
  return result
}

const MAX_LINES = 1000

/** A text that would make too many lines or elements, as a single line without formatting. */
function wholeText(text: string): MeetingLine[] {
  const whole = withoutMarkup(text)
  const segments = findMeetings(whole)
  return [{ text: whole, html: '', isHtml: false, blank: false, hasMeeting: segments.some(({ type }) => type === 'meeting'), segments }]
}

/** The lines of a message, with segments for at most five meeting numbers. */
export function parseMeetingLogicalLines(message: unknown): MeetingLine[] {
  const text = normalizeLineEndings(message)
  if (!text)
    return []
  if (text.split(/\n|<(?:br|p|div)\b/i, MAX_LINES + 1).length > MAX_LINES || isTooLarge(text))
    return wholeText(text)
  let budget = MAX_MEETINGS_PER_MESSAGE
  const lines = (hasHtmlMarkup(text) ? markupLines(text) : plainLines(text)).map((line) => {
    const plain = findMeetings(line.text, budget)
    const found = plain.filter(({ type }) => type === 'meeting').length
    budget -= found
    const segments = found && line.isHtml ? withMarkup(line.html, plain) ?? plain : plain
    return { ...line, hasMeeting: found > 0, segments }
  })
  // Each line has two elements of its own and repeats the open ones. Nobody asks again later, so the text counts as seen.
  const isLight = !lines.some(line => line.hasMeeting) || isDrawable(lines.map(({ html }) => `<div><div>${html}</div></div>`).join(''), 1)
  return isLight ? lines : wholeText(text)
}
