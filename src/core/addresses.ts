import { siteConfig } from '@/siteConfig'
import { state } from './state'

/** The built-in site root with the "/app/" of its path replaced; a host of that name stays. */
function siteRootAs(path: string): string {
  return siteConfig.siteroot.replace(/^(\w+:\/\/[^/]*)?(.*?)\/app\//, (_match: string, host = '', before = '') => `${host}${before}${path}`)
}

/** `kind` is "api", or the server's web front to open: "mobile" or "unipay". */
export function url(route = '', kind = 'api'): string {
  if (route.startsWith('http') || route.includes('/index.php'))
    return route
  const base = kind === 'api' ? `${siteRootAs('/api/')}m/velmora` : `${siteConfig.siteroot}m/velmora/${kind}`
  const query = route && `&r=${route.replace('/', '.')}&unifrom=${state.platform}`
  return `${base}?i=${siteConfig.uniacid}${query}`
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

/** The same for who decodes it once and needs the percent codes of the address itself. */
export const encodeWhole = (address: string) => encodeurl(address.replaceAll('%', '%25'))

/** The raw value of a key in an address's query. */
export function urlParams(address: string, key: string): string | undefined {
  const pairs = address.split('?')[1]?.split('&').map(pair => pair.split('='))
  return pairs?.find(([name, value]) => name === key && value !== undefined)?.[1]
}
