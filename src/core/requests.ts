import { emit } from '@/platform/events'
import { request as send } from '@/platform/http'
import { topPage } from '@/platform/pages'
import { serveUrl, url } from './addresses'
import { currentOrigin, rememberOrigin } from './requestOrigin'
import { CallFailed, failureOf } from './callFailed'
import { credentialsFor, isOwnServer, sessionStamp } from './credentials'
import { withDeviceFields } from './earlyConfiguration'
import { holdMask } from './loadingMask'
import type { ServerReply } from './reply.dto'
import { idempotentPost } from './idempotentPosts'
import { isServerReply, isSuccess, report, toast } from './replies'
import { state } from './state'
import { isRecord } from '@/shared/values'

interface CallOptions {
  /** show the loading mask while the call runs */
  mask?: boolean
  /** the caller tells the member about a failure itself */
  quiet?: boolean
  /** what the member reads when no reply comes */
  failureText?: string
  signal?: AbortSignal
  /** a few last words, which go out even if the app is closed meanwhile */
  keepalive?: boolean
  dataType?: 'json' | 'text'
  /** for a POST that may be repeated whatever is asked for in between; the others keep theirs until somebody answers */
  requestid?: string
}

/** A refusal that was meant for an earlier session ends only the call, not the present session. */
export function checkSession(body: unknown, askedBy: string) {
  if (!isRecord(body) || body.error_code !== 'SESSION_INVALIDATED')
    return
  if (sessionStamp() === askedBy)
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
  const asker = state.userinfo.uid
  const askedBy = sessionStamp()
  const post = method === 'POST' && !options.requestid ? idempotentPost(askedBy, route, data) : undefined
  // Configuration and home page concern the whole app, whichever page shows.
  const isAppWide = route === 'appconfig' || route === 'appmain'
  const page = currentOrigin(method === 'GET' && !isAppWide)
  const knownRelease = state.system.releasedate
  const release = options.mask ? holdMask('加载中') : undefined
  try {
    const { data: body } = await send({
      url: address,
      method,
      data: {
        ...withDeviceFields(data, state.device),
        // Browsers repeat a POST on a broken connection: by this id the server knows what it has done already.
        ...(method === 'POST' && { submit: 1, requestid: options.requestid ?? post?.requestid }),
        ...(authkey !== undefined && { authkey }),
      },
      headers: authkey === undefined ? headers : { ...headers, 'content-type': 'application/json; charset=utf-8' },
      dataType: options.dataType,
      signal: options.signal,
      keepalive: options.keepalive,
    }).catch((error) => {
      if (post)
        post.lostAt = Date.now()
      throw failureOf(error, options.quiet ? undefined : options.failureText ?? '网络链接失败')
    })

    if (isOwnServer(address)) {
      checkSession(body, askedBy)
      // What one member asked for is nobody else's to see. The configuration sorts out by itself whom it belongs to.
      if (asker && asker !== state.userinfo.uid && route !== 'appconfig')
        throw new CallFailed('session')
      if (method === 'GET' && !isAppWide && isRecord(body))
        emit('ReleaseSeen', { stamp: body.releasedate, knownWhenAsked: knownRelease })
    }
    rememberOrigin(body, page)
    return body as T
  }
  finally {
    release?.()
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
  /** what is asked for is only a part of the page, which stays open whatever the server says */
  stay?: boolean
}

function isData<T extends object>(reply: T | ServerReply | string | null): reply is T {
  return typeof reply === 'object' && reply !== null && !isServerReply(reply)
}

/**
 * The data, or nothing once the member has been told why not. A refusal with an empty redirect closes the page that
 * asked. A page that is all one reply has `usePageData`.
 * @shaped
 */
export async function ask<T extends object>(route: string, data?: Record<string, unknown>, { method, stay, ...options }: AskOptions = {}): Promise<T | undefined> {
  const asker = currentOrigin(true)
  const reply = await request<T | ServerReply | string | null>(route, method, data, options)
  if (isData<T>(reply))
    return reply
  // The error page of a proxy says nothing that can be shown.
  if (!report(reply, !stay, asker) && !options.quiet && topPage()?.id === asker.page)
    toast('网络链接失败')
}

/**
 * Asks a content module; anything but a success is reported and gives nothing.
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
