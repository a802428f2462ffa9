import { core } from '@/core'
import { isOwnServer } from '@/core/credentials'
import { decoded } from '@/platform/decoded'

interface WebTarget {
  /** address that the frame loads */
  weburl: string
  /** address of the page itself */
  nativeurl: string
}

const webEntry = () => core.url('web', 'mobile')

export const isWebEntry = (address: string) => address.startsWith(new URL(webEntry(), location.href).href)

/** Openers encode the address, some more than once. Codes behind a readable scheme belong to the address itself. */
function plainAddress(text: string): string {
  const isPlain = /^https?:\/\//i.test(text)
  const next = isPlain ? linkedInEntry(text) : decoded(text)
  return next === undefined || next === text ? text : plainAddress(next)
}

/** The page behind a link to the site's web entry, however it is spelled: the link would hide whose page it is. */
function linkedInEntry(address: string): string | undefined {
  if (!isOwnServer(address))
    return undefined
  const { searchParams } = new URL(address)
  return searchParams.getAll('r').includes('web') ? searchParams.get('url') ?? undefined : undefined
}

/**
 * Web pages are opened through the site's web entry, which identifies the member by the token, or directly with `raw`.
 * Returns undefined if the URL isn't a web address.
 */
export function webTarget(url = '', raw = false): WebTarget | undefined {
  const nativeurl = plainAddress(url)
  if (!/^https?:\/\//i.test(nativeurl))
    return undefined

  const { uid, token } = core.userinfo
  const member = uid > 0 ? `&authkey=${encodeURIComponent(token)}` : ''
  return { nativeurl, weburl: raw ? nativeurl : `${webEntry()}&url=${encodeURIComponent(nativeurl)}${member}` }
}
