/*
 * Changes a member's password and records the wish to close an account. A member who can't give
 * the old password calls `member/autosendcode` first and then sends the code along with the new
 * password. Closing only stores the reason on the member; nothing is deleted here.
 */
import type { CodeReply } from '../../../src/utils/signIn/verificationCode.dto'
import { hashPassword } from '../../base/passwords'
import type { Member } from '../../data/members'
import { changeMember } from '../../data/members'
import { checkedPassword } from '../../members/registration'
import type { Call, Routes } from '../../routing'
import { Refusal, signedIn, success, text } from '../../routing'
import { maskedMobile } from '../../signIn/mobileNumbers'
import { isPasswordOf, isSentCode, sendCode } from '../../signIn/verification'

const MAX_REASON_LENGTH = 500

/** Checks the code or the old password. Members without a password have nothing to check yet. */
async function proveIdentity(call: Call, member: Member) {
  const { params } = call
  // The request chooses the proof: `code` needs a bound number and the code sent to it, and any
  // other value leads to the old password.
  if (params.verifytype === 'code') {
    if (!member.mobile || !isSentCode(call, member.mobile, member.regcode, params.verifycode))
      throw new Refusal('验证码错误或已失效')
  }
  else if (member.password && !await isPasswordOf(call, member, text(params.oldpassword))) {
    throw new Refusal('原密码不正确')
  }
}

/** Changing the password and closing the account. */
export const routes: Routes = {
  'member/autosendcode'(call): CodeReply {
    const { mobile, regcode } = signedIn(call)
    // A missing number is no error: `none` tells the app that no code was sent.
    if (!mobile)
      return success({ sendtype: 'none', account: '' })
    sendCode(call, mobile, regcode)
    return success({ sendtype: 'mobile', account: maskedMobile(mobile) })
  },

  async 'member/password'(call) {
    const member = signedIn(call)
    const password = checkedPassword(text(call.params.newpassword))
    // Compared before the identity check, so a typing mistake is reported without testing the code
    // or the old password.
    if (password !== text(call.params.confirmpassword))
      throw new Refusal('两次输入的密码不一致')
    await proveIdentity(call, member)
    const hash = await hashPassword(password)
    // The hash is finished by now, so the callback has only the write to do.
    await call.data.whenFree(() => changeMember(call.data, member, { password: hash }))
    return success('密码修改成功')
  },

  'member/cancellation'(call) {
    const cancellation = text(call.params.reason)
    // One condition with two messages: an empty reason asks for one, and 501 characters name the
    // limit.
    if (!cancellation || cancellation.length > MAX_REASON_LENGTH)
      throw new Refusal(cancellation ? `注销原因最多${MAX_REASON_LENGTH}个字` : '请填写注销原因')
    // The settings page reports a closure as pending as long as this text isn't empty.
    changeMember(call.data, signedIn(call), { cancellation })
    return success('')
  },
}
