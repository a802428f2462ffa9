import { isSuccess } from '@/core/replies'
import { get } from '@/core/requests'
import { parseRecord } from '@/shared/values'
import { siteConfig } from '@/siteConfig'
import { client, logs, type Transport } from '../client'
import type { SocketEvent } from '../events'

/** A text message of the instant-messaging SDK. The text is the JSON of a `SocketEvent`. */
export interface ImMessage {
  to: string
  conversationType: 'group' | 'member'
  payload: { text: string }
}

export interface ImEvents {
  received: { payload?: { text?: string } }[]
  error: unknown
  /** Ignored, since the server reports recalled messages itself. */
  revoked: unknown
  /** the account signed in on another device */
  kickedOut: unknown
  ready: unknown
}

/** The interface that the app expects of an instant-messaging SDK. The module in the build setting exports `create`. */
export interface ImSdk {
  create: (appId: string) => ImClient
}

interface ImClient {
  setLogLevel: (level: number) => void
  on: <K extends keyof ImEvents>(event: K, handler: (payload: ImEvents[K]) => void) => void
  login: (member: { userID: string, userSig: string }) => Promise<unknown>
  logout: () => Promise<unknown>
  /** Rejects with an error that carries a numeric `code`. */
  send: (message: ImMessage) => Promise<unknown>
}

interface ImHandlers {
  onEvent: (event: SocketEvent) => void
  onError: (error: unknown) => void
  onKickedOut: () => void
  onReady: () => void
}

let current: ImClient | undefined

export function openMessaging(appId: string, member: { userID: string, userSig: string }, handlers: ImHandlers, load = loadSdk): Transport {
  let im: ImClient | undefined
  let released = false

  async function connect() {
    const sdk = await load()
    if (released)
      return
    client.TIM = sdk
    im = current = sdk.create(appId)
    im.setLogLevel(1)
    listen(im)
    await im.login(member)
  }

  function listen(source: ImClient) {
    const live = <T>(handler: (payload: T) => void) => (payload: T) => {
      if (!released)
        handler(payload)
    }
    source.on('received', live((messages) => {
      for (const { payload } of messages) {
        const event = parseRecord(payload?.text)
        if (event)
          handlers.onEvent(event)
      }
    }))
    source.on('error', live(handlers.onError))
    source.on('revoked', live(TimREVOKED))
    source.on('kickedOut', live(handlers.onKickedOut))
    source.on('ready', live(handlers.onReady))
  }

  function close() {
    released = true
    if (current === im)
      current = undefined
    im?.logout().catch(() => {})
  }

  connect().catch((error) => {
    if (!released)
      handlers.onError(error)
  })
  return { send: () => false, release: () => released = true, close }
}

/** The content of a recalled message must not be logged. */
export function TimREVOKED(): void {
  logs('即时通讯消息已撤回')
}

function loadSdk(): Promise<ImSdk> {
  return import(/* @vite-ignore */ siteConfig.imSDK)
}

/** The route with which the server can fix the cause of a refusal, by its error code. */
function repairRouteFor(code: unknown, event: SocketEvent | undefined) {
  if (code === 10015 && event?.dialogid)
    return 'group/timbuild'
  if (code === 10007 && event?.type === 'dialog')
    return 'group/timjoin'
}

/** Sends a message. After a refusal that the server can fix, it is sent once more. */
export async function sendMessage(message: ImMessage): Promise<void> {
  const im = current
  if (!im) {
    console.log('TimSocket加载失败')
    return
  }
  try {
    await im.send(message)
  }
  catch (error) {
    const event = parseRecord(message.payload.text)
    const repairRoute = repairRouteFor((error as { code?: unknown } | undefined)?.code, event)
    if (!repairRoute)
      throw error
    if (isSuccess(await get(repairRoute, { gid: event?.dialogid })))
      await im.send(message)
  }
}
