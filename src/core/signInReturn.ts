import { type OpenPage, topPage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { captureMemberQrcodeUid, isMemberProfilePath } from './memberCard'
import { page } from './navigation'
import { INVITED_GROUP_KEY, REFERRER_KEY } from './storageKeys'

/** The address of a page as the sign-in page takes it in `rd`. */
export const returnAddress = ({ path, query }: Pick<OpenPage, 'path' | 'query'>) =>
  encodeURIComponent(page(path.replace(/^pages\//, ''), query))

/**
 * The query of the sign-in page that leads back to the current page. Also stores the card, group and referrer of the
 * page, since a registration may take longer than the page exists.
 */
export function signInReturn(): Record<string, unknown> {
  const current = topPage()
  if (!current)
    return { act: 'login' }

  const { path, query } = current
  const referrer = query.fromuid || query.invite_uid
  if (isMemberProfilePath(path))
    captureMemberQrcodeUid(query.uid)
  if (query.gid)
    storage.set(INVITED_GROUP_KEY, query.gid)
  if (referrer)
    storage.set(REFERRER_KEY, referrer)
  return { act: 'login', rd: returnAddress(current) }
}
