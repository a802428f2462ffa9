import { storage } from '@/platform/storage'
import { urlParams } from './addresses'
import { positiveInteger } from './positiveInteger'

/** Keeps whose card a visitor wanted to see, so that it can open after the sign-in. */
const memberQrcodeStorageKey = 'redirect_member_uid'

const cardPaths = ['page-member/index', 'member/index', 'pages/member/index']

export const isMemberProfilePath = (path: string) => cardPaths.includes(path.replace(/^\/+/, ''))

export function captureMemberQrcodeUid(uid: unknown): number {
  const wanted = positiveInteger(uid)
  if (wanted)
    storage.set(memberQrcodeStorageKey, wanted)
  return wanted
}

/** The card that a page's options name, else the one that is kept; 0 for none. */
export function resolveMemberQrcodeUid({ uid, q }: Record<string, string>): number {
  return positiveInteger(uid) || (q ? uidIn(q) : 0) || positiveInteger(storage.get(memberQrcodeStorageKey))
}

function uidIn(address: string): number {
  try {
    return positiveInteger(urlParams(decodeURIComponent(address), 'uid'))
  }
  catch {
    return 0
  }
}

/** Once the way leads to a member's card, the kept one has served. */
export function clearMemberQrcodeUidForRedirect(target: string): void {
  if (isMemberProfilePath(target.split('?')[0] ?? ''))
    storage.remove(memberQrcodeStorageKey)
}
