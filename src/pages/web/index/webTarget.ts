import { core } from '@/core'
import { decoded } from '@/platform/decoded'

interface WebTarget {
  /** what the frame loads */
  weburl: string
  /** the page itself */
  nativeurl: string
}

/** Through the site's web entry, which knows the member by the token, or, raw, the page alone. Undefined for what is no web address. */
export function webTarget(url = '', raw = false): WebTarget | undefined {
  const once = url.includes('%') ? url : encodeURIComponent(url)
  // An "=" that is left would be read as the entry's own query.
  const target = once.includes('=') ? encodeURIComponent(once) : once
  const nativeurl = decoded(target)
  if (!/^https?:\/\//i.test(nativeurl))
    return undefined

  const { uid, token } = core.userinfo
  const member = uid > 0 ? `&authkey=${encodeURIComponent(token)}` : ''
  return { nativeurl, weburl: raw ? nativeurl : `${core.url('web', 'mobile')}&url=${target}${member}` }
}
