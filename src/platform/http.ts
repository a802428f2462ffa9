import { askAgain } from './askAgain'
import { mayBeDead } from './connections'
import { emit, on } from './events'
import { HttpFailure, isErrorPage, isLong, parseBody, readReply, refuseErrorPage, textOf, withQuery, type HttpReply, type RawReply } from './httpReply'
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
  /** the request may be sent again while it is unanswered */
  onlyReads?: boolean
  /** the caller can cope with a lost answer: the request fails as soon as its connection is known to be dead */
  mayBeLost?: boolean
  /** ms that the server may need for the request, if that is long */
  workingTime?: number
  /** uses other connections than most requests, which may have died */
  isApart?: boolean
}

const TIMEOUT = 60000
/** ms after which an answer is late */
const PATIENCE = 2000
/** ms in which most servers are done with a request that has reached them */
const WORKING_TIME = 5000

/** A gate in front of the server has refused a request without cookies. */
let needsCookies = false

/** Gates have many ways to refuse. Only a request that just reads is sent again after each of them. */
function isRefusedAtGate({ status, chunks }: RawReply, onlyReads?: boolean) {
  // It leads to a page where the member signs in.
  if (!status)
    return true
  if (isLong(chunks))
    return false
  const text = textOf(chunks)
  return (status === 401 || status === 403 || (onlyReads && isErrorPage(status, text))) && typeof parseBody(text) === 'string'
}

async function parse({ status, chunks }: RawReply, allowText?: boolean): Promise<unknown> {
  const data = isLong(chunks) ? await parseLongJson(chunks).catch(() => textOf(chunks)) : parseBody(textOf(chunks))
  refuseErrorPage(status, data, allowText)
  return data
}

export async function request(options: RequestOptions): Promise<HttpReply> {
  const { url, method = 'GET', data = {}, headers, timeout = TIMEOUT, dataType, allowText, keepalive, signal, onlyReads, mayBeLost, workingTime = 0, isApart } = options
  const controller = new AbortController()
  const abort = () => controller.abort()
  let hasTimedOut = false
  const giveUp = () => {
    hasTimedOut = true
    abort()
  }
  const startedAt = performance.now()
  const timers = [setTimeout(giveUp, timeout), setTimeout(emit, PATIENCE, 'AnswerLate')]
  const stopListening = mayBeLost && on('ConnectionsRenewed', () => timers.push(setTimeout(giveUp, startedAt + Math.max(WORKING_TIME, workingTime) - performance.now())))
  signal?.addEventListener('abort', abort)
  if (signal?.aborted)
    abort()

  try {
    const address = method === 'GET' ? withQuery(url, data) : url
    const sendWith = (credentials: RequestCredentials, end: AbortSignal, heard?: () => void) => fetch(address, {
      method,
      headers: method === 'GET' ? headers : { 'content-type': 'application/json; charset=utf-8', ...headers },
      body: method === 'GET' ? undefined : JSON.stringify(data),
      // Replies hold private data, which would stay in the browser's cache after a sign-out.
      cache: 'no-store',
      credentials,
      redirect: credentials === 'omit' ? 'manual' : 'follow',
      keepalive,
      signal: end,
    }).then(reply => readReply(reply, heard))
    const send = async (apart = false, end = controller.signal, heard?: () => void) => {
      const prefetched = apart ? undefined : takePrefetched(address)
      if (prefetched)
        return prefetched
      if (needsCookies || !(apart || mayBeDead()))
        return sendWith('same-origin', end, heard)
      // Browsers keep the connections for requests without cookies, which the app doesn't need, apart from the others.
      const reply = await sendWith('omit', end, heard)
      if (!isRefusedAtGate(reply, onlyReads))
        return reply
      const accepted = await sendWith('same-origin', end, heard)
      needsCookies = !isRefusedAtGate(accepted, onlyReads)
      return accepted
    }
    const reply = await (onlyReads ? askAgain(address, send, controller.signal) : send(isApart))
    return { status: reply.status, data: dataType === 'text' ? textOf(reply.chunks) : await parse(reply, allowText), headers: reply.headers }
  }
  catch (error) {
    throw new HttpFailure(hasTimedOut ? 'timeout' : signal?.aborted ? 'abort' : 'network', error)
  }
  finally {
    timers.forEach(clearTimeout)
    if (stopListening)
      stopListening()
    signal?.removeEventListener('abort', abort)
  }
}
