import { core } from '@/core'
import { clearMemberQrcodeUidForRedirect } from '@/core/memberCard'
import type { ServerReply } from '@/core/reply.dto'
import type { SessionUser } from '@/core/session.dto'
import { unansweredRequest } from '@/utils/requests/unansweredRequest'
import type { SignInReply } from './auth.dto'
import type { SignInState } from './signInState'

/** `signal` aborts with the page: whoever has gone elsewhere is not signed in behind the own back. */
export function useSubmit(state: SignInState, signal: AbortSignal) {
  const request = unansweredRequest()

  /**
   * Sends what a panel has collected; nothing comes back while another submit runs, and what is no success goes
   * to `refused`.
   */
  async function submit(
    route: string,
    fields: Record<string, unknown>,
    refused: (reply: SignInReply) => void = reply => core.report(reply),
  ): Promise<SignInReply | undefined> {
    // A member who has just signed in is about to leave the page.
    if (state.dosubmiting || core.userinfo.uid)
      return undefined
    state.dosubmiting = true
    try {
      const data = { ...fields, authkey: state.data.authkey, regcode: state.region.code }
      const reply = await core.post<SignInReply>(route, data, { signal, requestid: request.idFor([route, fields]) })
      if (reply)
        request.answered()
      if (core.isSuccess(reply))
        return reply
      refused(reply)
    }
    finally {
      state.dosubmiting = false
    }
  }

  /** Has the server send a code to a number or address; false when it refuses. */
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

  /** The end of every way in: the member is signed in, told so, and on the way to the target. */
  function finishSignIn(member: SessionUser, target: string, message: string) {
    core.login(member)
    clearMemberQrcodeUidForRedirect(target)
    core.toast(message, target, 'success')
  }

  /** For replies that name their own target: "home" is where the member came from. */
  function finishWith({ member, redirect, message }: SignInReply) {
    finishSignIn(member, !redirect || redirect === 'home' ? state.redirecturl : redirect, String(message ?? ''))
  }

  return { submit, requestCode, finishSignIn, finishWith }
}
