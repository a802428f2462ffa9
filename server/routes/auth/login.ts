/*
 * Signs a member in by password or phone code and resets a password with such a code. Each route
 * checks the proof first and touches sessions or the password only afterwards, inside
 * data.whenFree. Slow password work is awaited before that point, so the callbacks themselves run
 * without a pause.
 */
import type { SignInReply } from '../../../src/pages/auth/index/auth.dto'
import type { Data } from '../../base/database'
import { hashPassword } from '../../base/passwords'
import type { Member } from '../../data/members'
import { changeMember, members } from '../../data/members'
import type { Routes } from '../../routing'
import { Refusal, success, text } from '../../routing'
import { findByMobile, findByName, regcodeOf } from '../../signIn/mobileNumbers'
import { endSessions, signIn } from '../../signIn/sessions'
import { isPasswordOf, isSentCode } from '../../signIn/verification'

/** The password form has no choice of country, so a number of any country is accepted if only one member has it. */
function findForPassword(data: Data, name: string, regcode: string): Member | undefined {
  // An empty name skips the query, which would otherwise return members stored with an empty
  // mobile.
  const sameNumber = name ? data.rows(members, { mobile: name }) : []
  // An exact match with the given country code comes first. If it fails, one row with this mobile
  // is accepted, while two rows leave the result undefined and the sign-in is refused.
  return findByName(data, name, regcode) ?? (sameNumber.length === 1 ? sameNumber[0] : undefined)
}

export const routes: Routes = {
  async 'auth/login'(call): Promise<SignInReply> {
    const { params, data } = call
    const regcode = regcodeOf(params)
    const username = text(params.username)
    const byCode = params.mode === 'code'
    // With a code only the mobile number counts: it may also be the account number of another member.
    const member = (byCode ? findByMobile : findForPassword)(data, username, regcode)
    if (byCode) {
      if (!member || !isSentCode(call, username, regcode, params.verifycode))
        throw new Refusal('验证码错误或已失效')
    }
    else if (!await isPasswordOf(call, member, String(params.password ?? '')) || !member) {
      // The password check comes first in the condition and so runs even when no member was found.
      // The second test gives the same refusal and also assures the type checker that member
      // exists below.
      throw new Refusal('账号或密码错误')
    }
    return success('登录成功', { redirect: 'home', member: await data.whenFree(() => signIn(data, member)) })
  },

  async 'auth/resetpassword'(call) {
    const { params, data } = call
    const regcode = regcodeOf(params)
    const mobile = text(params.mobile)
    const password = text(params.password)
    // The length is tested before the code, so a password that is too short doesn't cost the
    // member the code they received.
    if (password.length < 6)
      throw new Refusal('新密码至少6位')
    const member = findByMobile(data, mobile, regcode)
    if (!member || !isSentCode(call, mobile, regcode, params.verifycode))
      throw new Refusal('验证码错误或已失效')
    const hash = await hashPassword(password)
    // The hash has to be ready by now, because this callback can't await. Storing the password and
    // ending the sessions belong together: sessions opened with the old password shouldn't outlast
    // it.
    await data.whenFree(() => {
      changeMember(data, member, { password: hash })
      endSessions(data, member.uid, '密码已修改，请重新登录')
    })
    return success('密码已重置，请重新登录')
  },
}
