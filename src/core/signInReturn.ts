import { topPage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { captureMemberQrcodeUid, isMemberProfilePath } from './memberCard'
import { page } from './navigation'

/**
 * What brings a member back to the present page after the sign-in. Who led here (a member's card, a
 * group, a referrer) is kept as well, since a registration may take longer than this page lives.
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
    storage.set('redirect_group_id', query.gid)
  if (referrer)
    storage.set('redirect_fromuid', referrer)
  return { act: 'login', rd: encodeURIComponent(page(path.replace(/^pages\//, ''), query)) }
}
