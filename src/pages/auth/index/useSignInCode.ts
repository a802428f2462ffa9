/*
 * Sends a code to the user name in the main form and holds the state of the button for it. The
 * request itself comes from `requestCode`; this code decides when it may start and whether it is
 * for a registration.
 */
import type { useSliderCheck } from '@/components/forms/SliderCheck/useSliderCheck'
import { useCodeButton } from '@/composables/useCodeButton'
import type { ServerReply } from '@/core/reply.dto'
import type { SignInState } from './signInState'
import type { useSubmit } from './useSubmit'

interface Services extends Pick<ReturnType<typeof useSubmit>, 'requestCode'> {
  hasConsent: () => boolean
  slider: ReturnType<typeof useSliderCheck>
  refuse: (reply: ServerReply) => void
}

/** The code in the main form, for signing in and for registering. */
export function useSignInCode(state: SignInState, { requestCode, hasConsent, slider, refuse }: Services) {
  const codeButton = useCodeButton(() => state.isMobile || state.isemail)

  async function sendcode() {
    // The slider comes last, so the member isn't asked to solve it while the button is disabled or
    // consent is lacking.
    if (!codeButton.enabled || !hasConsent() || !await slider.pass())
      return
    await codeButton.send(() => requestCode(state.postdata.username, state.action === 'register' ? 1 : 0, refuse))
  }

  return { codeButton, sendcode }
}
