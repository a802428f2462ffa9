import { core } from '@/core'
import { decoded } from '@/platform/decoded'

interface WebTarget {
  /** address that the frame loads */
  weburl: string
  /** address of the page itself */
  nativeurl: string
}

const webEntry = () => core.url('web', 'mobile')

export const isWebEntry = (address: string) => address.startsWith(new URL(webEntry(), location.href).href)

/**
 * Web pages are opened through the site's web entry, which identifies the member by the token, or directly with `raw`.
 * Returns undefined if the URL isn't a web address.
 */
export function webTarget(url = '', raw = false): WebTarget | undefined {
  const once = url.includes('%') ? url : encodeURIComponent(url)
  // Otherwise a remaining "=" would be read as part of the entry's own query.
  const target = once.includes('=') ? encodeURIComponent(once) : once
  const nativeurl = decoded(target)
  if (!/^https?:\/\//i.test(nativeurl))
    return undefined

  const { uid, token } = core.userinfo
  const member = uid > 0 ? `&authkey=${encodeURIComponent(token)}` : ''
  return { nativeurl, weburl: raw ? nativeurl : `${webEntry()}&url=${target}${member}` }
}
