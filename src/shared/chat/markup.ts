import { textOf } from '../values'

const named: Record<string, string> = { nbsp: '\u00A0', amp: '&', lt: '<', gt: '>', quot: '"', apos: '\'' }

/** Decodes named and numeric character references; unknown ones stay unchanged. */
export function decodeEntities(text: string): string {
  return text.replace(/&(?:#(\d+)|#x([\da-f]+)|([a-z]+));/gi, (written, decimal?: string, hex?: string, name?: string) => {
    if (name)
      return named[name.toLowerCase()] ?? written
    const code = decimal ? Number(decimal) : Number.parseInt(hex ?? '', 16)
    return code >= 1 && code <= 0x10FFFF ? String.fromCodePoint(code) : written
  })
}

/** Decodes only the references that escaping a text creates. */
export function unescapeHtml(text: string): string {
  return text.replace(/&(?:amp|lt|gt|quot|#39);/g, decodeEntities)
}

/**
 * Removes everything from a "<" to the next ">". A loop and not a regular expression, which would take quadratic time
 * for many "<" without an end in a member's text.
 */
export function stripTags(html: string): string {
  let text = ''
  let at = 0
  for (;;) {
    const start = html.indexOf('<', at)
    const end = start < 0 ? -1 : html.indexOf('>', start)
    if (end < 0)
      return text + html.slice(at)
    text += html.slice(at, start)
    at = end + 1
  }
}

export function normalizeLineEndings(text: unknown): string {
  return textOf(text).replace(/\r\n?/g, '\n')
}
