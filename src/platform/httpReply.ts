export interface HttpReply {
  status: number
  /** The parsed JSON, else the text. */
  data: unknown
  headers: Headers
}

/** As it came over the line. */
export interface RawReply {
  status: number
  text: string
  headers: Headers
}

/** As much of a reply as is dealt with at once: between two pieces of a long list the screen follows the finger. */
export const CHUNK_LENGTH = 400_000

export const yieldToBrowser = () => new Promise(resolve => setTimeout(resolve))

export async function readReply(response: Response): Promise<RawReply> {
  const bytes = new Uint8Array(await response.arrayBuffer())
  const decoder = new TextDecoder()
  let text = ''
  for (let at = 0; at < bytes.length; at += CHUNK_LENGTH) {
    if (at)
      await yieldToBrowser()
    text += decoder.decode(bytes.subarray(at, at + CHUNK_LENGTH), { stream: true })
  }
  return { status: response.status, text: text + decoder.decode(), headers: response.headers }
}

/** No reply arrived. JSON is a reply whatever its HTTP status; the error page of a proxy is none. */
export class HttpFailure extends Error {
  readonly reason: 'network' | 'timeout' | 'abort'

  constructor(reason: HttpFailure['reason'], cause?: unknown) {
    super(`No reply: ${reason}`, { cause })
    this.name = 'HttpFailure'
    this.reason = reason
  }
}

/** Query and form values: nested ones travel as JSON text, absent ones not at all. */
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
    return JSON.parse(text)
  }
  catch {
    return text
  }
}

/** Throws for what the server hasn't written itself: whatever stands before it answers so while it restarts. */
export function refuseErrorPage(status: number, data: unknown): void {
  if (typeof data === 'string' && (status >= 400 || !data.trim() || /^\s*<(?:!doctype|html)\b/i.test(data)))
    throw new HttpFailure('network')
}
