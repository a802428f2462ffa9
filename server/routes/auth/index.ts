/*
 * Supplies the sign-in page with its settings, shows the avatar for a typed account name and sends
 * codes by phone. The code sent here is checked later by the routes that sign in or reset a
 * password.
 */
import { randomUUID } from 'node:crypto'
import type { AvatarReply, SignInConfig } from '../../../src/pages/auth/index/auth.dto'
import { registration } from '../../members/registrationForm'
import type { Routes } from '../../routing'
import { Refusal, success, text, whole } from '../../routing'
import { findByMobile, findByName, isMobile, regcodeOf } from '../../signIn/mobileNumbers'
import { sendCode } from '../../signIn/verification'
import { documents } from '../../site/documents'

export const routes: Routes = {
  // A fresh authkey is made for each request. The two document entries must stay below the spread
  // of registration, because later properties win over equal names in it.
  auth: (): SignInConfig => ({
    title: '登录',
    authkey: randomUUID(),
    verifycode: true,
    overseaCode: true,
    accountname: 'Orvane号',
    quicklogin: true,
    ...registration,
    // The app shows "agreement" as the privacy policy and "privacy" as the user agreement.
    agreement: documents.privacy,
    privacy: documents.agreement,
  }),

  'auth/getavatar'({ params, data }): AvatarReply {
    const member = findByName(data, text(params.username), regcodeOf(params))
    if (!member)
      throw new Refusal('用户不存在')
    return success('', { data: { avatar: member.avatar } })
  },

  'auth/code'(call) {
    const { params, data } = call
    const regcode = regcodeOf(params)
    const mobile = text(params.mobile)
    if (!isMobile(mobile, regcode))
      throw new Refusal('手机号格式不正确')
    const isTaken = findByMobile(data, mobile, regcode) !== undefined
    // Equality means refusal: registering (fromreg=1) needs a number nobody has, and any other use
    // needs one that a member has. A taken number with fromreg=1 gives true on both sides and is
    // turned down before a code is sent.
    if (isTaken === Boolean(whole(params.fromreg)))
      throw new Refusal(isTaken ? '该手机号已注册，请直接登录' : '该手机号尚未注册')
    sendCode(call, mobile, regcode)
    return success('验证码已发送')
  },
}
