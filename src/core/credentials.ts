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

/** An address that leaves the app: its query loses the token and the session id, and all other pairs stay as they are. */
export function withoutCredentials(address: string): string {
  const secrets = [state.userinfo.token, sessionId()].filter(Boolean)
  const isSecret = (pair: string) => {
    const text = decoded(decoded(pair))
    return /\bauthkey=/.test(text) || secrets.some(secret => text.includes(secret))
  }
  // Pages of a site may have a second query behind the "#".
  return address.split('#').map((part) => {
    const [path = '', ...query] = part.split('?')
    const pairs = query.join('?').split('&').filter(pair => !isSecret(pair))
    return query.length && pairs.length ? `${path}?${pairs.join('&')}` : path
  }).join('#')
}
