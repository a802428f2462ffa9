import { decoded } from '@/platform/decoded'
import { launchQuery, launchTarget } from '@/platform/launch'
import { storage } from '@/platform/storage'
import { positiveInteger } from '@/shared/positiveInteger'
import { urlParams } from './addresses'
import { parseMiniProgramScene } from './codes/scene'

/** Stores the uid of the card that a visitor wanted to see, to open it after the sign-in. */
export const memberQrcodeStorageKey = 'redirect_member_uid'

const cardPaths = ['page-member/index', 'member/index', 'pages/member/index']

export const isMemberProfilePath = (path = '') => cardPaths.includes(path.replace(/^\/+/, ''))

export function captureMemberQrcodeUid(uid: unknown): number {
  const wanted = positiveInteger(uid)
  if (wanted)
    storage.set(memberQrcodeStorageKey, wanted)
  return wanted
}

export const readMemberQrcodeUid = () => positiveInteger(storage.get(memberQrcodeStorageKey))
export const clearMemberQrcodeUid = () => storage.remove(memberQrcodeStorageKey)

/** Stores the member of a code's scene and gives their uid; 0 for none. */
export function captureMemberQrcodeScene({ scene }: Record<string, string>): number {
  const target = parseMiniProgramScene(scene)
  return target && 'uid' in target ? captureMemberQrcodeUid(target.uid) : 0
}

/**
 * The uid of the card to show: from the page's options or the app's launch, else the stored one if the target is a
 * card. The stored one is then removed, unless `clear` is false. 0 for none.
 */
export function resolveMemberQrcodeUid(options: Record<string, string>, clear = true): number {
  const named = positiveInteger(options.uid)
    || positiveInteger(urlParams(decoded(options.q ?? ''), 'uid'))
    || captureMemberQrcodeScene(options)
    || captureMemberQrcodeScene(launchQuery())
  if (named || ![options.path, launchTarget()?.path].some(isMemberProfilePath))
    return named

  const kept = readMemberQrcodeUid()
  if (clear)
    clearMemberQrcodeUid()
  return kept
}

/** Removes the stored uid when the target is a member's card. */
export function clearMemberQrcodeUidForRedirect(target: string): void {
  if (isMemberProfilePath(target.split('?')[0]))
    clearMemberQrcodeUid()
}
