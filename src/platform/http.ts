import { HttpFailure, isLong, parseBody, readReply, refuseErrorPage, textOf, withQuery, type HttpReply, type RawReply } from './httpReply'
import { parseLongJson } from './longJson'
import { takePrefetched } from './prefetch'

export { uploadFile } from './upload'

interface RequestOptions {
  url: string
  method?: 'GET' | 'POST'
  /** The query of a GET, the JSON body of a POST. */
  data?: Record<string, unknown>
  headers?: Record<string, string>
  timeout?: number
  dataType?: 'json' | 'text'
  /** the reply may be a plain text instead of JSON data */
  allowText?: boolean
  /** the request completes even if the app is closed meanwhile; only for short data */
  keepalive?: boolean
  signal?: AbortSignal
}

const TIMEOUT = 60000

async function parse({ status, chunks }: RawReply, allowText?: boolean): Promise<unknown> {
  const data = isLong(chunks) ? await parseLongJson(chunks).catch(() => textOf(chunks)) : parseBody(textOf(chunks))
  refuseErrorPage(status, data, allowText)
  return data
}

export async function request(options: RequestOptions): Promise<HttpReply> {
  const { url, method = 'GET', data = {}, headers, timeout = TIMEOUT, dataType, allowText, keepalive, signal } = options
  const controller = new AbortController()
  const abort = () => controller.abort()
  let hasTimedOut = false
  const timer = setTimeout(() => {
    hasTimedOut = true
    abort()
  }, timeout)
  signal?.addEventListener('abort', abort)
  if (signal?.aborted)
    abort()

  try {
    const address = method === 'GET' ? withQuery(url, data) : url
    const reply = await (takePrefetched(address) ?? fetch(address, {
      method,
      headers: method === 'GET' ? headers : { 'content-type': 'application/json; charset=utf-8', ...headers },
      body: method === 'GET' ? undefined : JSON.stringify(data),
      // Replies hold private data, which would stay in the browser's cache after a sign-out.
      cache: 'no-store',
      keepalive,
      signal: controller.signal,
    }).then(readReply))
    return { status: reply.status, data: dataType === 'text' ? textOf(reply.chunks) : await parse(reply, allowText), headers: reply.headers }
  }
  catch (error) {
    throw new HttpFailure(hasTimedOut ? 'timeout' : signal?.aborted ? 'abort' : 'network', error)
  }
  finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', abort)
  }
}
