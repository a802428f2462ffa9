import { core } from '@/core'

/**
 * Opens the link of a block. The administrator may set a route of the app with the prefix "im:", a web address, or a
 * page of the web mall at `siteUrl`.
 */
export function openMallLink(link = '', siteUrl = ''): void {
  if (link)
    core.navito(mallLink(link, siteUrl))
}

export function mallLink(link: string, siteUrl: string): string {
  if (link.startsWith('im:'))
    return link.slice('im:'.length)
  if (/^http/i.test(link))
    return link
  const path = link.replace('/pages/', '').replace('pages/', '')
  return `${siteUrl}&jumpUrl=${encodeURIComponent(path)}`
}
