import { siteConfig } from '@/siteConfig'

/** The built-in site root with the "/app/" of its path replaced; a host of that name stays. */
export function siteRootAs(path: string): string {
  return siteConfig.siteroot.replace(/^(\w+:\/\/[^/]*)?(.*?)\/app\//, (_match: string, host = '', before = '') => `${host}${before}${path}`)
}

/** `kind` is "api", or the server's web front to open: "mobile" or "unipay". */
export function routeAddress(route: string, kind: string, platform: string): string {
  const base = kind === 'api' ? `${siteRootAs('/api/')}m/velmora` : `${siteConfig.siteroot}m/velmora/${kind}`
  const query = route && `&r=${route.replace('/', '.')}&unifrom=${platform}`
  return `${base}?i=${siteConfig.uniacid}${query}`
}
