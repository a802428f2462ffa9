import { core } from '@/core'
import type { SignInConfig } from './auth.dto'
import type { SignInState } from './signInState'

export function useAgreement({ postdata }: SignInState, showFieldError: (text: string) => void) {
  let inherited = false
  let touched = false

  /** A consent given in the login prompt also counts here. */
  function inheritAgreementConsent(value = '') {
    if (!['1', 'true'].includes(value))
      return
    inherited = true
    postdata.isagree = true
  }

  function applyAgreementState({ agreement, privacy }: SignInConfig) {
    if (inherited || (!agreement && !privacy))
      postdata.isagree = true
    else if (!touched)
      postdata.isagree = false
  }

  function doAgree() {
    postdata.isagree = !postdata.isagree
    touched = true
  }

  /** Returns whether the member has agreed to the documents. If not, a message is shown beside the checkbox. */
  function hasConsent(): boolean {
    if (!postdata.isagree) {
      core.toast('请先同意用户注册协议')
      showFieldError('请先同意用户注册协议')
    }
    return postdata.isagree
  }

  return { inheritAgreementConsent, applyAgreementState, doAgree, hasConsent }
}
