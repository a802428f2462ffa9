import { get } from '@/core/requests'
import { isSuccess } from '@/core/replies'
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
  /** The server tells of recalled messages itself. */
  revoked: unknown
  /** the account signed in on another device */
  kickedOut: unknown
  ready: unknown
}

/** What the app needs of an instant-messaging SDK; the module that the build names exports `create`. */
export interface ImSdk {
  create: (appId: string) => ImClient
}

export interface ImClient {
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

/** What the message said is nothing for a log. */
export function TimREVOKED(): void {
  logs('即时通讯消息已撤回')
}

function loadSdk(): Promise<ImSdk> {
  return import(/* @vite-ignore */ siteConfig.imSDK)
}

/** What the server can put right when the SDK refuses a message, by the code of the refusal. */
function remedyFor(code: unknown, event: SocketEvent | undefined) {
  if (code === 10015 && event?.dialogid)
    return 'group/timbuild'
  if (code === 10007 && event?.type === 'dialog')
    return 'group/timjoin'
}

/** A refused message is sent again once, after the server has put right what it can. */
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
    const remedy = remedyFor((error as { code?: unknown } | undefined)?.code, event)
    if (!remedy)
      throw error
    if (isSuccess(await get(remedy, { gid: event?.dialogid })))
      await im.send(message)
  }
}
