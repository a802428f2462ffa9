import { decoded } from '@/platform/decoded'
import { storage } from '@/platform/storage'
import { siteConfig } from '@/siteConfig'
import { state } from './state'

export const SESSION_ID_KEY = 'velmora_active_session_id'

const sessionId = () => storage.get<string>(SESSION_ID_KEY) ?? ''

/** Identifies the current session. It changes with each sign-in and is empty for visitors. */
export function sessionStamp(): string {
  const { uid, token } = state.userinfo
  return uid > 0 ? JSON.stringify([uid, token, sessionId()]) : ''
}

function originOf(address: string): string {
  try {
    return new URL(address, globalThis.location?.href).origin
  }
  catch {
    return ''
  }
}

/** Token and session id go to the site's own servers only, whatever address a caller gives. */
export function isOwnServer(address: string): boolean {
  const origin = originOf(address)
  return origin !== '' && [siteConfig.siteroot, state.system.siteroot].some(root => root && originOf(root) === origin)
}

/** The credentials for a request; none for visitors and for servers that aren't the installation's. */
export function credentialsFor(address: string): { headers: Record<string, string>, authkey?: string } {
  const { uid, token } = state.userinfo
  if (uid <= 0 || !isOwnServer(address))
    return { headers: {} }
  return { headers: { 'X-AUTH-TOKEN': token, 'X-SESSION-ID': sessionId() }, authkey: token }
}

/** Whether a part of an address names a session, also within an address that it holds in encoded form. */
function holdsCredentials(part: string, secrets: string[]): boolean {
  return part.split(/[?&#]/).some((pair) => {
    const value = pair.slice(pair.indexOf('=') + 1)
    const plain = decoded(value)
    return /^authkey=/.test(pair) || secrets.includes(value) || (plain !== value && holdsCredentials(plain, secrets))
  })
}

/** An address that leaves the app loses the token and the session id, also behind a "#". All other parts stay as they are. */
export function withoutCredentials(address: string): string {
  const secrets = [state.userinfo.token, sessionId()].filter(Boolean)
  const [start = '', ...parts] = address.split(/(?=[?&#])/)
  /** the mark of a removed part, which the next one takes over */
  let mark = ''
  return parts.reduce((kept, part) => {
    const own = part.startsWith('&') && mark ? mark : part.slice(0, 1)
    const isSecret = holdsCredentials(part.slice(1), secrets)
    mark = isSecret ? own : ''
    return isSecret ? kept : kept + own + part.slice(1)
  }, start)
}
