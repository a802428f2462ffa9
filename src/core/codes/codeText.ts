import { decoded } from '@/platform/decoded'

/** The decoded text of a code: it may have been HTML-escaped and percent-encoded more than once. */
export function plainText(value: unknown): string {
  const text = String(value ?? '').trim().replaceAll('&amp;', '&')
  return decoded(decoded(text)).trim()
}

/** The text and every query string in it, since links may contain other links as parameters. */
export function readings(code: string): string[] {
  const whole = plainText(code)
  const queries = [...whole.matchAll(/\?([^?#]*)/g)].map(([, query = '']) => query.trim())
  return [...new Set([whole, ...queries])].filter(Boolean)
}

export type CodeQuery = Record<string, string | undefined>

export function queryOf(reading: string): CodeQuery {
  const [text = ''] = plainText(reading).replace(/^\?/, '').split('#')
  const query: CodeQuery = Object.create(null)
  for (const pair of text.replace(/^[^=?]*\?/, '').split('&')) {
    const [name = ''] = pair.split('=')
    const key = plainText(name)
    if (key)
      query[key] ??= plainText(pair.slice(name.length + 1))
  }
  return query
}
