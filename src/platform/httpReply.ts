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

export async function readReply(response: Response): Promise<RawReply> {
  return { status: response.status, text: await response.text(), headers: response.headers }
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
