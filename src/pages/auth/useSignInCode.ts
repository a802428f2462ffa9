/*
 * Requests codes for a number or address and guards the button of the main form that does so.
 * `sendcode` passes its checks first and then lets the code button run `requestCode`, whose result
 * tells whether the server accepted. A failed request isn't caught here but rejects to the caller.
 */
import type { useSliderCheck } from '@/components/useSliderCheck'
import { core } from '@/core'
import type { ServerReply } from '@/core/replies'
import { useCodeButton } from '@/utils/useCodeButton'
import type { SignInState } from './signInState'

interface Checks {
  hasConsent: () => boolean
  slider: ReturnType<typeof useSliderCheck>
  refuse: (reply: ServerReply) => void
}

/** Has the server send a code to a number or address; false when it refuses. */
export async function requestCode(
  state: SignInState,
  mobile: string,
  fromreg: 0 | 1,
  refused: (reply: ServerReply) => void = reply => core.report(reply),
): Promise<boolean> {
  const { authkey } = state.data
  const reply = await core.get<ServerReply>('auth/code', { fromreg, mobile, sendcode: 'true', authkey, regcode: state.region.code })
  if (!core.isSuccess(reply)) {
    // The main form passes its own `refuse`; callers without a handler get the refusal reported by
    // `core`.
    refused(reply)
    return false
  }
  core.toast(String(reply.message ?? ''), undefined, 'success')
  return true
}

/** The form's own code, for signing in and for registering. */
export function useSignInCode(state: SignInState, { hasConsent, slider, refuse }: Checks) {
  const codeButton = useCodeButton(() => state.isMobile || state.isemail)

  async function sendcode() {
    // `pass` is awaited only if the button is enabled and the member has agreed, so a click that
    // can't succeed doesn't bring up the slider.
    if (!codeButton.enabled || !hasConsent() || !await slider.pass())
      return
    // Name and action are read when the request starts, after the slider, so changes made
    // meanwhile count.
    await codeButton.send(() => requestCode(state, state.postdata.username, state.action === 'register' ? 1 : 0, refuse))
  }

  return { codeButton, sendcode }
}
