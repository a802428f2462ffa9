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

const longReply = 500_000

/** What a long list needs is done in steps, between which the screen follows the finger. */
export async function rest({ length }: { length: number }): Promise<void> {
  if (length > longReply)
    await new Promise(resolve => setTimeout(resolve))
}

export async function readReply(response: Response): Promise<RawReply> {
  // Browsers decode `text()` piece by piece, which takes far longer.
  const bytes = new Uint8Array(await response.arrayBuffer())
  await rest(bytes)
  const text = new TextDecoder().decode(bytes)
  await rest(text)
  return { status: response.status, text, headers: response.headers }
}

/** No reply arrived. Any HTTP status is a reply. */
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

export function parseBody(text: string, dataType: 'json' | 'text' = 'json'): unknown {
  if (dataType === 'text')
    return text
  try {
    return JSON.parse(text)
  }
  catch {
    return text
  }
}
