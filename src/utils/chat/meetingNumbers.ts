import { decodeEntities, normalizeLineEndings, stripTags, unescapeHtml } from '@/shared/chat/markup'

export { normalizeLineEndings }

interface TextSegment {
  type: 'text'
  text: string
}

export interface MeetingSegment {
  type: 'meeting'
  /** label and number, unchanged */
  text: string
  raw: string
  /** the bare number */
  normalized: string
}

/** A part of the text with its formatting; all elements are closed. */
interface HtmlSegment {
  type: 'html'
  text: string
  html: string
}

export type Segment = TextSegment | MeetingSegment | HtmlSegment

export const MAX_MEETINGS_PER_MESSAGE = 5

const separator = '[\\s\\-\\u2010-\\u2014\\u2212\\uFF0D]'
const colon = '(?:\\s*[:：])?\\s*'
const grouped = `\\d{3}${separator}?\\d{3}${separator}?\\d{3,4}|\\d{3}${separator}\\d{4}${separator}\\d{4}`
const labelled = [
  `(?:腾讯会议号?|meeting\\s*(?:id|no\\.?))${colon}(?<long>\\d{9,11}|${grouped})`,
  `(?:会议号|会议室号?)${colon}(?<short>\\d{9,10}|${grouped})`,
].join('|')
const pattern = new RegExp(`(?:${labelled})(?!\\d)`, 'gi')

export function normalizeMeetingId(text: unknown): string {
  return String(text ?? '').replace(new RegExp(separator, 'g'), '')
}

/** The link includes spaces and a "#" before the label. */
function startOfLabel(text: string, label: number, from: number): number {
  const before = text.slice(from, label).trimEnd()
  return from + before.length - (before.endsWith('#') ? 1 : 0)
}

/** Splits a plain text into meeting numbers and the text between them. */
export function findMeetings(text: string, limit = MAX_MEETINGS_PER_MESSAGE): Segment[] {
  const segments: Segment[] = []
  let at = 0
  for (const match of text.matchAll(pattern)) {
    if (limit-- <= 0)
      break
    const start = startOfLabel(text, match.index, at)
    if (start > at)
      segments.push({ type: 'text', text: text.slice(at, start) })
    at = match.index + match[0].length
    const raw = text.slice(start, at)
    segments.push({ type: 'meeting', text: raw, raw, normalized: normalizeMeetingId(match.groups?.long ?? match.groups?.short) })
  }
  if (at < text.length)
    segments.push({ type: 'text', text: text.slice(at) })
  return segments
}

function plainText(content: unknown): string {
  const lines = normalizeLineEndings(content).replace(/<br\s*\/?>|<\/(?:p|div)>/gi, '\n')
  return unescapeHtml(stripTags(lines).replaceAll('&nbsp;', ' '))
}

export function parseMeetingSegments(content: unknown): Segment[] {
  return findMeetings(plainText(content))
}

/** A quick check, so that most texts needn't be parsed. */
export function mayHoldMeeting(message: string): boolean {
  return /会议|meeting/i.test(decodeEntities(message))
}
