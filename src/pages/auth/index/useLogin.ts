/*
 * Signs a member in with a user name and either a password or a code. `dologin` stops without
 * consent or while another submit is running, then shows the first problem of the form as a toast.
 * Only a complete form goes on to `submit`.
 */
import { core } from '@/core'
import { isAccountName } from '@/utils/signIn/userNames'
import type { SignInState } from './signInState'
import type { useSubmit } from './useSubmit'

interface Services extends Pick<ReturnType<typeof useSubmit>, 'submit' | 'finishWith'> {
  hasConsent: () => boolean
}

/** The message for the member if the form is incomplete. */
function validationError({ postdata, isMobile, isemail }: SignInState): string | undefined {
  const { username, mode, password, verifycode } = postdata
  if (!username)
    return '请输入您的用户名'
  // Foreign numbers are accepted as account names, whatever region is selected.
  if (!isMobile && !isemail && !isAccountName(username))
    return '用户名格式不正确'
  if (mode === 'code' && !verifycode)
    return '验证码不能为空'
  if (mode === 'password' && !password)
    return '登录密码不能为空'
}

export function useLogin(state: SignInState, { submit, finishWith, hasConsent }: Services) {
  async function dologin() {
    if (!hasConsent() || state.dosubmiting)
      return
    const error = validationError(state)
    if (error) {
      core.toast(error)
      return
    }
    const { username, mode, password, verifycode, clientid } = state.postdata
    // A password left in the form isn't sent along when the member signs in with a code, and vice
    // versa.
    const secret = mode === 'code' ? { verifycode } : { password }
    const reply = await submit('auth/login', { username, mode, dologin: 1, clientid, fromuid: state.fromuid, ...secret })
    // A refusal gives undefined here, and `submit` has already reported it.
    if (reply)
      finishWith(reply)
  }

  return { dologin }
}
