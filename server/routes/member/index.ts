/*
 * Handles signing out, the online state and the code for binding a mobile number.
 */
import type { Routes } from '../../routing'
import { signedIn, success, whole } from '../../routing'
import { freeMobile } from '../../signIn/mobileBinding'
import { regcodeOf } from '../../signIn/mobileNumbers'
import { signOut } from '../../signIn/sessions'
import { sendCode } from '../../signIn/verification'

export const routes: Routes = {
  'member/logout'({ member, data }) {
    // Signing out without a session still succeeds.
    if (member)
      signOut(data, member)
    return success('已退出登录')
  },

  'member/offline'(call) {
    signedIn(call)
    // Only echoes the state; nothing is stored.
    return { isOnline: whole(call.params.isOnline) }
  },

  /** Sends a verification code to the number that the member wants to bind. */
  'member/sendcode'(call) {
    // The arguments are evaluated first, so no code is sent if `signedIn` or `freeMobile` throws.
    sendCode(call, freeMobile(call, signedIn(call)), regcodeOf(call.params))
    return success('验证码已发送')
  },
}
