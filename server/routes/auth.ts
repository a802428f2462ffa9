/*
 * Signs members in by password or by a code sent to their phone, and resets forgotten passwords. A
 * client first reads the page settings, may solve the slider, asks for a code and then sends it
 * back with the login or reset request. The slider and code stores live on the server object and
 * link these separate requests. Failures are thrown as Refusal, so a handler that reaches its
 * return has passed its checks.
 */
import type { Data } from '../data'
import type { Member } from '../data/members'
import type { Routes } from '../routing'
import { randomUUID } from 'node:crypto'
import { findByMobile, findByName, isMobile, recipient, regcodeOf } from '../numbers'
import { hashPassword, isPassword } from '../passwords'
import { Refusal, success, text, whole } from '../routing'
import { endSessions, signIn } from '../sessions'
import { checkKeyOf, sendCode } from '../verification'
import { registration } from './registration'
import { documents } from './site'

/** Whoever signs in by password chooses no country: a number that only one member has will do. */
function findForPassword(data: Data, name: string, regcode: string): Member | undefined {
  // The test on name keeps an empty input from matching members whose mobile is empty.
  const sameNumber = data.members.filter(member => name && member.mobile === name)
  // The lookup with the given country code wins. Otherwise a number shared by two members under
  // different codes yields undefined, because picking one of them would be a guess.
  return findByName(data, name, regcode) ?? (sameNumber.length === 1 ? sameNumber[0] : undefined)
}

export const authRoutes: Routes = {
  auth: () => ({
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

  'auth.getavatar': ({ params, data }) => {
    const member = findByName(data, text(params.username), regcodeOf(params))
    if (!member)
      throw new Refusal('用户不存在')
    return success('', { data: { avatar: member.avatar } })
  },

  'auth.slider': (call) => {
    // The key ties the question to its answer: the GET that asks for a slider and the later
    // request that solves it must lead to the same key.
    const key = checkKeyOf(call)
    if (!key)
      throw new Refusal('参数错误')
    if (call.method === 'GET')
      return call.server.sliders.ask(key)
    if (!call.server.sliders.solve(key, whole(call.params.left)))
      throw new Refusal('没有对准，请再试一次')
    return success('验证通过')
  },

  'auth.code': (call) => {
    const { params, data } = call
    const regcode = regcodeOf(params)
    const mobile = text(params.mobile)
    if (!isMobile(mobile, regcode))
      throw new Refusal('手机号格式不正确')
    const isTaken = findByMobile(data, mobile, regcode) !== undefined
    // The number has to be free when fromreg is set and taken when it isn't. With fromreg=1 and a
    // known number both sides are true, so the request is refused as already registered; with
    // fromreg=0 and an unknown number both are false, and it is refused as not registered.
    if (isTaken === Boolean(whole(params.fromreg)))
      throw new Refusal(isTaken ? '该手机号已注册，请直接登录' : '该手机号尚未注册')
    sendCode(call, mobile, regcode)
    return success('验证码已发送')
  },

  async 'auth.login'({ params, data, server }) {
    const regcode = regcodeOf(params)
    const username = text(params.username)
    const byCode = params.mode === 'code'
    const member = (byCode ? findByName : findForPassword)(data, username, regcode)
    if (byCode) {
      // The code is redeemed only once a member is found, since the test stops at the first true
      // part. The recipient is built from number and country code together, so a code sent to the
      // same digits in another country doesn't fit.
      if (!member || !server.codes.redeem(recipient(username, regcode), text(params.verifycode)))
        throw new Refusal('验证码错误或已失效')
    }
    else if (!member || !await isPassword(String(params.password ?? ''), member.password)) {
      throw new Refusal('账号或密码错误')
    }
    return success('登录成功', { redirect: 'home', member: signIn(data, member) })
  },

  'auth.resetpassword': ({ params, data, server }) => {
    const regcode = regcodeOf(params)
    const mobile = text(params.mobile)
    const password = text(params.password)
    if (password.length < 6)
      throw new Refusal('新密码至少6位')
    const member = findByName(data, mobile, regcode)
    if (!member || !server.codes.redeem(recipient(mobile, regcode), text(params.verifycode)))
      throw new Refusal('验证码错误或已失效')
    member.password = hashPassword(password)
    // Existing sessions end after the new password is set, so devices that were signed in with the
    // old one have to sign in again.
    endSessions(data, member.uid, '密码已修改，请重新登录')
    return success('密码已重置，请重新登录')
  },
}
