import { core } from '@/core'
import { clearMemberQrcodeUidForRedirect } from '@/core/memberCard'
import { inPlace, relaunch } from '@/core/openModes'
import type { ServerReply } from '@/core/reply.dto'
import type { SessionUser } from '@/core/session.dto'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import type { SignInReply } from './auth.dto'
import type { SignInState } from './signInState'

/** ms; the answer may never come, so the member can then sign in again. Slow servers get more time at each attempt. */
const PATIENCE = 12_000

/** `signal` is aborted when the page closes, so that members who have left the page aren't signed in afterwards. */
export function useSubmit(state: SignInState, signal: AbortSignal) {
  const post = idempotentPost()
  let last: AbortController | undefined
  let patience = PATIENCE

  function giveWay() {
    state.dosubmiting = false
    patience *= 2
  }

  /** Sends the fields of a form. Returns undefined while another submit is running, and passes refusals to `refused`. */
  async function submit(
    route: string,
    fields: Record<string, unknown>,
    refused: (reply: SignInReply) => void = reply => core.report(reply),
  ): Promise<SignInReply | undefined> {
    // After signing in, the member is about to leave the page.
    if (state.dosubmiting || core.userinfo.uid || signal.aborted)
      return undefined
    last?.abort()
    const attempt = last = new AbortController()
    signal.addEventListener('abort', () => attempt.abort())
    state.dosubmiting = true
    // Other requests could create an account twice, or find their code used up by the first one.
    const timer = fields.mode === 'password' ? setTimeout(giveWay, patience) : undefined
    try {
      const data = { ...fields, authkey: state.data.authkey, regcode: state.region.code }
      // The key of the page (authkey) may be another one by the time that the member tries again.
      const reply = await post<SignInReply>(route, data, { signal: attempt.signal, isApart: true, isRepeatable: true }, fields)
      if (core.isSuccess(reply))
        return reply
      refused(reply)
    }
    finally {
      clearTimeout(timer)
      if (last === attempt) {
        last = undefined
        state.dosubmiting = false
      }
    }
  }

  /** Asks the server to send a code to a number or address. Returns false on a refusal. */
  async function requestCode(
    mobile: string,
    fromreg: 0 | 1,
    refused: (reply: ServerReply) => void = reply => core.report(reply),
  ): Promise<boolean> {
    const fields = { fromreg, mobile, sendcode: 'true', authkey: state.data.authkey, regcode: state.region.code }
    const reply = await core.get<ServerReply>('auth/code', fields, { signal })
    if (!core.isSuccess(reply)) {
      refused(reply)
      return false
    }
    core.toast(String(reply.message ?? ''), undefined, 'success')
    return true
  }

  /** Every sign-in ends here: the member is signed in, sees the message and continues at `target`. */
  function finishSignIn(member: SessionUser, target: string, message: string) {
    core.login(member)
    clearMemberQrcodeUidForRedirect(target)
    // The home page may still be open below this one.
    const isHome = /^\/pages\/index\/index(\?|$)/.test(core.page(target))
    core.toast(message, target, 'success', isHome ? relaunch : inPlace)
  }

  /** For replies with a target of their own. "home" means the page that the member came from. */
  function finishWith({ member, redirect, message }: SignInReply) {
    finishSignIn(member, !redirect || redirect === 'home' ? state.redirecturl : redirect, String(message ?? ''))
  }

  return { submit, requestCode, finishSignIn, finishWith }
}
