import { core } from '@/core'
import { resolveMemberQrcodeUid } from '@/core/memberCard'
import { outbox } from '@/core/outbox'
import { safePeerLink } from '@/core/peerLink'
import { INVITED_GROUP_KEY, REFERRER_KEY } from '@/core/storageKeys'
import { decoded } from '@/platform/decoded'
import { onLoad } from '@/platform/pages'
import { pushClientId } from '@/platform/push'
import { storage } from '@/platform/storage'
import { positiveInteger } from '@/shared/positiveInteger'
import { useRootStore } from '@/store/root'
import { confirmSignOut, signOut } from '@/utils/signIn/signOut'
import type { SignInState } from './signInState'

/** The address of this page may come from anywhere. It never leads back to this page itself. */
function targetOf(rd: string): string {
  const link = safePeerLink(rd.includes('%') ? decoded(rd) : rd)
  return link && !link.includes('auth/index') ? link : 'home'
}

/** For a member with unsent messages. Then the page opens again. */
async function signOutFirst(query: Record<string, string>) {
  if (await confirmSignOut('退出登录'))
    signOut(query)
  else
    void core.back()
}

/** Applies the page's query to the state. */
export function useSignInQuery(state: SignInState, inheritAgreementConsent: (value?: string) => void): void {
  onLoad((query) => {
    if (query.act === 'login' || query.act === 'register')
      state.action = query.act
    if (query.rd)
      state.redirecturl = targetOf(query.rd)
    if (outbox.value.length)
      return void signOutFirst(query)
    // Sign out first, because this also clears the stored referrer and group.
    if (useRootStore().hasLogin)
      core.logout()

    const referrer = storage.get(REFERRER_KEY)
    state.fromuid = positiveInteger(referrer) || positiveInteger(query.fromuid) || state.fromuid
    state.gid = positiveInteger(storage.get(INVITED_GROUP_KEY))
    if (state.fromuid)
      state.postdata.invitacode = String(state.fromuid)
    inheritAgreementConsent(query.isagree)
    void pushClientId().then(id => state.postdata.clientid = id ?? '')

    const card = resolveMemberQrcodeUid({ ...query, path: 'page-member/index' }, false)
    if (card && state.redirecturl === 'home')
      state.redirecturl = core.page('member/index', { uid: card })
    state.devContent = `redirect_fromuid：${referrer ?? ''}，options: ${query.fromuid ?? ''}`
  })
}
