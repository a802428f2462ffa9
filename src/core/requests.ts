import { emit } from '@/platform/events'
import { request as send } from '@/platform/http'
import { delayRestart } from '@/platform/newBuild'
import { topPage } from '@/platform/pages'
import { pulseIfSlow } from '@/platform/slowTap'
import { isRecord } from '@/shared/values'
import { serveUrl, url } from './addresses'
import { CallFailed, failureOf } from './callFailed'
import { credentialsFor, isOwnServer, sessionStamp } from './credentials'
import { withDeviceFields } from './earlyConfiguration'
import { noteReason } from './leftForms'
import { holdMask } from './loadingMask'
import { onlyReads } from './readingRoutes'
import { trackPost } from './repeatedPosts'
import { isServerReply, isSuccess, report, toast } from './replies'
import type { ServerReply } from './reply.dto'
import { currentOrigin, rememberOrigin } from './requestOrigin'
import { state } from './state'

interface CallOptions {
  /** show the loading mask while the call runs */
  mask?: boolean
  /** the caller reports failures itself */
  quiet?: boolean
  /** what the member reads when no reply comes */
  failureText?: string
  /** the request has nothing to do with the page on top */
  appWide?: boolean
  signal?: AbortSignal
  /** the request completes even if the app is closed meanwhile; only for short data */
  keepalive?: boolean
  dataType?: 'json' | 'text'
  /** the route may answer with a plain text, which otherwise is a failed call */
  allowText?: boolean
  /** the caller can cope with a lost answer: the call fails as soon as its connection is known to be dead */
  mayBeLost?: boolean
  /** ms that the server may need for the request, if that is long */
  workingTime?: number
  /**
   * uses other connections than most calls, which may have died. A payment follows the check of its password on the same
   * one, so that it isn't lost.
   */
  isApart?: boolean
  /**
   * the caller's own idempotency key; without one, an unanswered POST that is repeated unchanged keeps its key until
   * another one to the same subject follows. A POST that only reads has its own, so that a payment keeps its key.
   */
  requestid?: string
}

/** A refusal that was meant for an earlier session ends only the call, not the present session. */
export function checkSession(body: unknown, session: string) {
  if (!isRecord(body) || body.error_code !== 'SESSION_INVALIDATED')
    return
  if (sessionStamp() === session)
    emit('SessionInvalidated', body)
  throw new CallFailed('session')
}

/** @shaped */
export async function request<T = unknown>(
  route: string,
  method: 'GET' | 'POST' = 'GET',
  data: Record<string, unknown> = {},
  options: CallOptions = {},
): Promise<T> {
  const address = url(route)
  const { headers, authkey } = credentialsFor(address)
  const { uid } = state.userinfo
  const session = sessionStamp()
  const post = method === 'POST' && !options.requestid ? trackPost(session, route, data) : undefined
  // The configuration and the data of the home page concern the whole app, whichever page is on top.
  const isAppWide = options.appWide || route === 'appconfig' || route === 'appmain'
  const origin = isAppWide ? { page: undefined, isReadOnly: false } : currentOrigin(method === 'GET')
  const knownRelease = state.system.releasedate
  const release = options.mask ? holdMask('加载中', origin.page) : undefined
  const endPulse = pulseIfSlow()
  const endDelay = method === 'POST' ? delayRestart() : undefined
  try {
    const { data: body } = await send({
      url: address,
      method,
      data: {
        ...withDeviceFields(data, state.device),
        // Browsers may repeat a POST on a broken connection. The id lets the server recognise the repetition.
        ...(method === 'POST' && { submit: 1, requestid: options.requestid ?? post?.requestid }),
        ...(authkey !== undefined && { authkey }),
      },
      headers: authkey === undefined ? headers : { ...headers, 'content-type': 'application/json; charset=utf-8' },
      dataType: options.dataType,
      allowText: options.allowText,
      signal: options.signal,
      keepalive: options.keepalive,
      onlyReads: method === 'GET' && !options.isApart && !options.requestid && onlyReads(route, data),
      mayBeLost: options.mayBeLost,
      workingTime: options.workingTime,
      isApart: options.isApart,
    }).catch((error) => {
      if (post)
        post.lostAt = Date.now()
      const text = options.quiet || origin.isFailureKnown || origin.isResultShown?.() ? undefined : options.failureText ?? '网络链接失败'
      const failure = failureOf(error, text)
      rememberOrigin(failure, origin)
      if (text && !origin.isReadOnly)
        noteReason(origin.page, text, true)
      throw failure
    })

    if (isOwnServer(address)) {
      checkSession(body, session)
      // Another member may have signed in meanwhile. The configuration checks for itself whom it belongs to.
      if (uid && uid !== state.userinfo.uid && route !== 'appconfig')
        throw new CallFailed('session')
      if (method === 'GET' && !isAppWide && isRecord(body))
        emit('ReleaseSeen', { stamp: body.releasedate, knownAtRequest: knownRelease })
    }
    rememberOrigin(body, origin)
    return body as T
  }
  finally {
    release?.()
    endPulse()
    endDelay?.()
  }
}

/** @shaped */
export function get<T = unknown>(route: string, data?: Record<string, unknown>, options?: CallOptions): Promise<T> {
  return request<T>(route, 'GET', data, options)
}

/** @shaped */
export function post<T = unknown>(route: string, data?: Record<string, unknown>, options?: CallOptions): Promise<T> {
  return request<T>(route, 'POST', data, options)
}

interface AskOptions extends CallOptions {
  method?: 'GET' | 'POST'
  /** the data is only a part of the page, which stays open when the server refuses */
  stay?: boolean
}

function isData<T extends object>(reply: T | ServerReply | number | null): reply is T {
  return typeof reply === 'object' && reply !== null && !isServerReply(reply)
}

/**
 * The data, or undefined after the member was shown why there is none. A refusal with an empty redirect closes the page
 * that sent the request. Pages that consist of one reply use `usePageData`.
 * @shaped
 */
export async function ask<T extends object>(route: string, data?: Record<string, unknown>, { method, stay, ...options }: AskOptions = {}): Promise<T | undefined> {
  const origin = currentOrigin(true)
  const reply = await request<T | ServerReply | number | null>(route, method, data, options)
  if (isData<T>(reply))
    return reply
  // Anything else, such as a bare number, has no message to show.
  if (!report(reply, !stay, origin) && !options.quiet && !origin.isResultShown?.() && topPage()?.id === origin.page)
    toast('网络链接失败')
}

/**
 * Calls a content module. Anything but a success is shown to the member and gives undefined.
 * @shaped
 */
export async function serve<T extends ServerReply = ServerReply>(
  module: string,
  action = '',
  data?: Record<string, unknown>,
  method: 'GET' | 'POST' = 'GET',
): Promise<T | undefined> {
  const reply = await request<T>(serveUrl(module, action), method, data)
  if (isSuccess(reply))
    return reply
  report(reply)
}
