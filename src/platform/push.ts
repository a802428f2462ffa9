import { isOnLocalhost } from './localServer'
import { newId } from './newId'
import { shell } from './shell'
import { storage } from './storage'

function onWindowEvent(name: string, handle: (detail: unknown) => void) {
  window.addEventListener(name, event => handle((event as CustomEvent<unknown>).detail))
}

/** A tapped push message: the native shell's window event "orvane:push". */
export function onPushClick(handle: (payload: unknown) => void): void {
  onWindowEvent('orvane:push', handle)
}

/** A text that another app shares into this one: the native shell's window event "orvane:share". */
export function onShareText(handle: (text: string) => void): void {
  onWindowEvent('orvane:share', text => typeof text === 'string' && handle(text))
}

/** How a push service reaches this phone; undefined while the service isn't ready. A browser without a native shell names itself. */
export async function pushClientId(): Promise<string | undefined> {
  const phone = shell()
  if (!phone.pushClientId)
    return browserId()
  // Services that are still starting answer with the word "null".
  const id = String(await phone.pushClientId() ?? '').trim()
  return ['', 'null', 'undefined'].includes(id) ? undefined : id
}

const browserIdKey = 'push_client_id'
let browserStream: EventSource | undefined

function browserId(): string {
  const id = storage.get<string>(browserIdKey) ?? newId()
  storage.set(browserIdKey, id)
  if (isOnLocalhost())
    followLocalServer(id)
  return id
}

/** The local server plays the push service: each event is a notification that somebody tapped. */
function followLocalServer(id: string) {
  const address = `/development/notifications?clientid=${id}`
  if (browserStream?.url.endsWith(address))
    return
  browserStream?.close()
  browserStream = new EventSource(address)
  browserStream.onmessage = ({ data }) => window.dispatchEvent(new CustomEvent('orvane:push', { detail: data }))
}
