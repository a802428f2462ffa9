import { core } from '@/core'
import type { SignInConfig } from './record'
import type { SignInState } from './signInState'

/** Consents travel through addresses as texts. */
const isTruthyAgreementConsent = (value: unknown) => value === true || value === 1 || value === '1' || value === 'true'

export function useAgreement({ postdata }: SignInState) {
  let inherited = false
  let touched = false

  /** A consent given in the login prompt counts here as well. */
  function inheritAgreementConsent(value: unknown) {
    if (!isTruthyAgreementConsent(value))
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

  /** False, and the member is told, while the box isn't ticked. */
  function hasConsent(): boolean {
    if (!postdata.isagree)
      core.toast('请先同意用户注册协议')
    return postdata.isagree
  }

  return { inheritAgreementConsent, applyAgreementState, doAgree, hasConsent }
}
