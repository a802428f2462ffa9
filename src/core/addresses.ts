import { siteConfig } from '@/siteConfig'
import { routeAddress, siteRootAs } from './routeAddress'
import { state } from './state'

/** The address of a route: of the API, or of another `kind` (see `routeAddress`). Whole addresses stay as they are. */
export function url(route = '', kind = 'api'): string {
  if (route.startsWith('http') || route.includes('/index.php'))
    return route
  return routeAddress(route, kind, state.platform)
}

/** The address of an action of one of the server's content modules. */
export function serveUrl(module: string, action = ''): string {
  return `${siteRootAs('/api/server/')}${module}/${action}?i=${siteConfig.uniacid}`
}

const siteFront = () => (state.system.siteroot || siteConfig.siteroot).replace(/\/(app\/)?$/, '')

/** The address under which a page of the app opens in any browser. */
export const webLink = (page: string) => `${siteFront()}/#${page}`

/** The address of a file in the server's static folder. */
export function staticUrl(path: string): string {
  if (!path || path.startsWith('http'))
    return path
  return `${siteFront()}/addons/velmora/static/${path}`
}

/** Escapes an address that travels inside the query of another one. */
export function encodeurl(text = ''): string {
  return text
    .replaceAll('/', '%2F')
    .replace(':', '%3A')
    .replaceAll('&', '%26')
    .replaceAll('=', '%3D')
    .replace('?', '%3F')
}

/** As `encodeurl`, but also keeps percent codes of the address intact when the receiver decodes it once. */
export const encodeWhole = (address: string) => encodeurl(address.replaceAll('%', '%25'))

/** The raw value of a key in an address's query. */
export function urlParams(address: string, key: string): string | undefined {
  const pairs = address.split('?')[1]?.split('&').map(pair => pair.split('='))
  return pairs?.find(([name, value]) => name === key && value !== undefined)?.[1]
}
