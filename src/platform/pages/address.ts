/*
 * Converts between addresses and a path with a flat query of texts. Addresses used inside the app
 * keep their values as written, while those in the browser's address bar are encoded once more, so
 * `readHash` undoes what `writeHash` did.
 */
import { decoded } from '../decoded'

export type Query = Record<string, string>

export interface Target {
  path: string
  query: Query
}

function pairs(text: string): [string, string][] {
  return text.split('&').filter(Boolean).map((pair) => {
    // Only the first equals sign separates, so `url=x%26y=1` gives the value `x%26y=1`.
    const at = pair.indexOf('=')
    return at < 0 ? [pair, ''] : [pair.slice(0, at), pair.slice(at + 1)]
  })
}

function split(address: string): [path: string, query: string] {
  const at = address.indexOf('?')
  return at < 0 ? [address, ''] : [address.slice(0, at), address.slice(at + 1)]
}

function asText(value: unknown): string {
  return typeof value === 'object' ? JSON.stringify(value) : String(value)
}

/** Query values aren't decoded; pages decode what their callers have encoded. Params take precedence over the address. */
export function readAddress(address: string, params: Record<string, unknown> = {}): Target {
  const [path, query] = split(address)
  // Drops null and undefined, which would otherwise become texts, but keeps 0, false and empty
  // texts.
  const given = Object.entries(params).filter(([, value]) => value != null)
  return {
    path: path.replace(/^\//, ''),
    query: Object.fromEntries([...pairs(query), ...given.map(([key, value]) => [key, asText(value)])]),
  }
}

/** The address for the browser's address bar, with every value encoded. */
export function writeHash({ path, query }: Target): string {
  const text = Object.entries(query).map(pair => pair.map(encodeURIComponent).join('=')).join('&')
  return `#/${path}${text && '?'}${text}`
}

export function readEncodedQuery(text: string): Query {
  return Object.fromEntries(pairs(text.replace(/^\?/, '')).map(pair => pair.map(decoded)))
}

export function readHash(hash: string): Target | undefined {
  // A plain anchor such as `#top` names no page.
  if (!hash.startsWith('#/'))
    return undefined
  const [path, query] = split(hash.slice(2))
  return { path, query: readEncodedQuery(query) }
}
