export interface HttpReply {
  status: number
  /** The parsed JSON, or the text that the caller allowed. */
  data: unknown
  headers: Headers
}

/** A reply before it is decoded. */
export interface RawReply {
  status: number
  bytes: Uint8Array
  headers: Headers
}

export async function readReply(response: Response): Promise<RawReply> {
  return { status: response.status, bytes: new Uint8Array(await response.arrayBuffer()), headers: response.headers }
}

export const textOf = (bytes: Uint8Array) => new TextDecoder().decode(bytes)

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
    return JSON.parse(text)
  }
  catch {
    return text
  }
}

/**
 * Throws for a text in place of data: the error page of a proxy, a script's error, or JSON behind a warning. The server
 * may have acted all the same, so it counts as a lost reply.
 */
export function refuseErrorPage(status: number, data: unknown, allowText = false): void {
  if (typeof data === 'string' && (!allowText || status >= 400 || !data.trim() || /^\s*</.test(data)))
    throw new HttpFailure('network')
}
