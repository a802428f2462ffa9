/*
 * Runs the modal for a forgotten password on fields of its own, apart from the main form. Opening
 * it takes over the user name, a code is requested for the number, and the new password is then
 * submitted together with that code. On success the number goes back into the main form, where the
 * member still has to sign in with the new password.
 */
import { reactive } from 'vue'
import { useCodeButton } from '@/composables/useCodeButton'
import { core } from '@/core'
import { sameAsNow } from '@/utils/sameAsNow'
import { isMobileNumber } from '@/utils/signIn/userNames'
import type { SignInState } from './signInState'
import type { useSubmit } from './useSubmit'

/** characters of a password */
const MIN_LENGTH = 6

interface Services extends Pick<ReturnType<typeof useSubmit>, 'submit' | 'requestCode'> {
  typeusername: () => void
}

/** Replaces a forgotten password with the help of a code that is sent to the member's mobile number. */
export function useResetPassword(state: SignInState, { submit, requestCode, typeusername }: Services) {
  const resetData = reactive({ mobile: '', verifycode: '', password: '', confirmPassword: '' })
  const resetCodeButton = useCodeButton()

  function openResetPassword() {
    // Clears what an earlier opening left behind, so an old code or password can't be submitted by
    // mistake.
    Object.assign(resetData, { mobile: state.postdata.username, verifycode: '', password: '', confirmPassword: '' })
    state.modalName = 'resetPassword'
  }

  const trimmed = () => ({
    mobile: resetData.mobile.trim(),
    verifycode: resetData.verifycode.trim(),
    password: resetData.password.trim(),
    confirmPassword: resetData.confirmPassword.trim(),
  })

  async function sendResetCode() {
    const { mobile } = trimmed()
    if (!mobile)
      core.toast('请输入手机号')
    else if (!isMobileNumber(mobile, state.region.code))
      core.toast('手机号格式不正确')
    else
      await resetCodeButton.send(() => requestCode(mobile, 0))
  }

  // Returns only the first problem, in the order of the checks: with an empty code and a malformed
  // number, the member hears about the code first.
  function validationError({ mobile, verifycode, password, confirmPassword }: typeof resetData): string | undefined {
    if (!mobile)
      return '请输入手机号'
    if (!verifycode)
      return '请输入验证码'
    if (!password)
      return '请输入新密码'
    if (password.length < MIN_LENGTH)
      return '新密码至少6位'
    if (password !== confirmPassword)
      return '两次输入密码不一致'
    if (!isMobileNumber(mobile, state.region.code))
      return '手机号格式不正确'
  }

  async function submitResetPassword() {
    const fields = trimmed()
    const error = validationError(fields)
    if (error) {
      core.toast(error)
      return
    }
    const { mobile, verifycode, password } = fields
    // Taken before the request, to notice whether the member has meanwhile closed the modal or
    // edited the main form. In that case the form is left alone and only the message appears.
    const isUntouched = sameAsNow(() => [state.modalName, state.postdata.username, state.postdata.password])
    const reply = await submit('auth/resetpassword', { mobile, verifycode, password })
    if (!reply)
      return
    if (isUntouched()) {
      state.modalName = ''
      // The name has to be in place before `typeusername` runs, since that reads it to work out
      // its kind and look up the avatar.
      Object.assign(state.postdata, { username: mobile, password: '', verifycode: '', mode: 'password' })
      typeusername()
    }
    core.toast(String(reply.message || '密码已重置，请重新登录'), undefined, 'success')
  }

  return { resetData, resetCodeButton, openResetPassword, sendResetCode, submitResetPassword }
}
