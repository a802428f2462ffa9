import { textOf } from '../values'
import { decodeEntities, normalizeLineEndings, stripTags } from './markup'

const spaces = (count: number) => '&nbsp;'.repeat(count)

function lineToHtml(line: string): string {
  return line
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replace(/^ +/, run => spaces(run.length))
    .replace(/ {2,}/g, run => ` ${spaces(run.length - 1)}`)
}

/** Converts a typed text to the HTML of chat messages. Spaces and line breaks are kept. */
export function plainTextToChatHtml(text: unknown): string {
  return normalizeLineEndings(text).split('\n').map(lineToHtml).join('<br>')
}

/** Converts the HTML of a chat message to plain text with its spaces and line breaks. */
export function htmlToPlainText(html: unknown): string {
  const lines = textOf(html)
    .replace(/<br\s*(?:\/\s*)?>/gi, '\n')
    .replace(/<\s*\/\s*(?:p|div|li)\s*>/gi, '\n')
  const text = stripTags(lines).replace(/&(?:nbsp|#0*160|#x0*a0);/gi, ' ')
  return normalizeLineEndings(decodeEntities(text)).replace(/\n{3,}/g, '\n\n').trim()
}
