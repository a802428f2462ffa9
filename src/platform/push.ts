import { isOnLocalhost } from './localServer'
import { newId } from './newId'
import { shell } from './shell'
import { storage } from './storage'

function onWindowEvent(name: string, handle: (detail: unknown) => void) {
  window.addEventListener(name, event => handle((event as CustomEvent<unknown>).detail))
}

/** Called when a push message is tapped: the native shell's window event "orvane:push". */
export function onPushClick(handle: (payload: unknown) => void): void {
  onWindowEvent('orvane:push', handle)
}

/** Called when another app shares a text with this one: the native shell's window event "orvane:share". */
export function onShareText(handle: (text: string) => void): void {
  onWindowEvent('orvane:share', text => typeof text === 'string' && handle(text))
}

/**
 * The id of this phone for the push service; undefined while the service isn't ready. A browser without a native shell
 * uses an id of its own.
 */
export async function pushClientId(): Promise<string | undefined> {
  const phone = shell()
  if (!phone.pushClientId)
    return browserId()
  // Services that are still starting return the text "null".
  const id = String(await phone.pushClientId() ?? '').trim()
  return ['', 'null', 'undefined'].includes(id) ? undefined : id
}

const BROWSER_ID_KEY = 'push_client_id'
let browserStream: EventSource | undefined

function browserId(): string {
  const id = storage.get<string>(BROWSER_ID_KEY) ?? newId()
  storage.set(BROWSER_ID_KEY, id)
  if (isOnLocalhost())
    followLocalServer(id)
  return id
}

/** The local server simulates the push service: each event stands for a tapped notification. */
function followLocalServer(id: string) {
  const address = `/development/notifications?clientid=${id}`
  if (browserStream?.url.endsWith(address))
    return
  browserStream?.close()
  browserStream = new EventSource(address)
  browserStream.onmessage = ({ data }) => window.dispatchEvent(new CustomEvent('orvane:push', { detail: data }))
}
