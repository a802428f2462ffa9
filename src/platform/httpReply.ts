export interface HttpReply {
  status: number
  /** The parsed JSON, or the text that the caller allowed. */
  data: unknown
  headers: Headers
}

/** A reply before it is decoded. */
export interface RawReply {
  status: number
  chunks: Uint8Array[]
  headers: Headers
}

/** bytes that are decoded and parsed at once */
const CHUNK_LENGTH = 50_000

/**
 * Takes the body as it arrives: joining megabytes into one buffer or text blocks a phone noticeably. `heard` is called
 * for each piece.
 */
export async function readReply({ status, body, headers }: Response, heard?: () => void): Promise<RawReply> {
  const chunks: Uint8Array[] = []
  const reader = body?.getReader()
  heard?.()
  for (let bytes; (bytes = (await reader?.read())?.value);) {
    heard?.()
    for (let at = 0; at < bytes.length; at += CHUNK_LENGTH)
      chunks.push(bytes.subarray(at, at + CHUNK_LENGTH))
  }
  return { status, chunks, headers }
}

export const isLong = (chunks: Uint8Array[]) => chunks.reduce((sum, { length }) => sum + length, 0) > 2 * CHUNK_LENGTH

export function textOf(chunks: Uint8Array[]): string {
  const decoder = new TextDecoder()
  return chunks.map(chunk => decoder.decode(chunk, { stream: true })).join('') + decoder.decode()
}

/** There was no reply. JSON counts as a reply whatever its HTTP status, an error page doesn't. */
export class HttpFailure extends Error {
  readonly reason: 'network' | 'timeout' | 'abort'

  constructor(reason: HttpFailure['reason'], cause?: unknown) {
    super(`No reply: ${reason}`, { cause })
    this.name = 'HttpFailure'
    this.reason = reason
  }
}

/** Query and form values: nested values as JSON text, missing ones left out. */
export function textPairs(data: Record<string, unknown>): [string, string][] {
  return Object.entries(data)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([key, value]) => [key, typeof value === 'object' ? JSON.stringify(value) : String(value)])
}

export function withQuery(url: string, data: Record<string, unknown>): string {
  const query = new URLSearchParams(textPairs(data)).toString()
  if (!query)
    return url
  const [address = '', ...anchor] = url.split('#')
  const joint = !address.includes('?') ? '?' : /[?&]$/.test(address) ? '' : '&'
  return [address + joint + query, ...anchor].join('#')
}

export function parseBody(text: string): unknown {
  try {
    const value: unknown = JSON.parse(text)
    // Some servers encode a record twice.
    return typeof value === 'string' && /^\s*\{/.test(value) ? parseBody(value) : value
  }
  catch {
    return text
  }
}

export const isErrorPage = (status: number, text: string) => status >= 400 || !text.trim() || /^\s*<(?:!doctype|html)\b/i.test(text)

/**
 * Throws for a text in place of data: the error page of a proxy, a script's error, or JSON behind a warning. The server
 * may have acted all the same, so it counts as a lost reply.
 */
export function refuseErrorPage(status: number, data: unknown, allowText = false): void {
  if (typeof data === 'string' && (!allowText || isErrorPage(status, data) || /^\s*</.test(data)))
    throw new HttpFailure('network')
}
