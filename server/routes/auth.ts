import type { Data } from '../data'
import type { Member } from '../data/members'
import type { Call, Routes } from '../routing'
import { randomUUID } from 'node:crypto'
import { staticUrl } from '../addresses'
import { hashPassword, isPassword } from '../passwords'
import { Refusal, success, text, whole } from '../routing'
import { endSessions, startSession } from '../sessions'
import { documents } from './site'

/** A mobile number as it is kept: mainland numbers may come with "+86" or a "0" in front. */
function mobileOf(name: string, regcode: string): string {
  return regcode === '86' ? name.replace(/^\+?(?:86)?0?(?=1\d{10}$)/, '') : name
}

function findByName(data: Data, name: string, regcode: string): Member | undefined {
  const mobile = mobileOf(name, regcode)
  return data.members.find(member => member.mobile === mobile && member.regcode === regcode)
    ?? data.members.find(member => member.userid === name)
}

/** Whoever signs in by password chooses no country: a number that only one member has will do. */
function findForPassword(data: Data, name: string, regcode: string): Member | undefined {
  const sameNumber = data.members.filter(member => member.mobile === name)
  return findByName(data, name, regcode) ?? (sameNumber.length === 1 ? sameNumber[0] : undefined)
}

const regcodeOf = (params: Record<string, unknown>) => text(params.regcode) || '86'

/** Codes belong to a number with its country. */
const recipient = (mobile: string, regcode: string) => `+${regcode} ${mobileOf(mobile, regcode)}`

/** Whose slider check counts: the member's, or that of a visitor's sign-in page. */
export const checkKeyOf = ({ member, params }: Call) => member ? `member ${member.uid}` : text(params.authkey)

export const authRoutes: Routes = {
  auth: () => ({
    title: '登录',
    authkey: randomUUID(),
    register: false,
    verifycode: true,
    overseaCode: true,
    registermethod: '手机号',
    regMethods: {},
    accountname: 'Orvane号',
    quicklogin: false,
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
    const { params, data, server } = call
    const regcode = regcodeOf(params)
    const mobile = text(params.mobile)
    const to = recipient(mobile, regcode)
    const member = findByName(data, mobile, regcode)
    if (member?.mobile !== mobileOf(mobile, regcode))
      throw new Refusal('该手机号尚未注册')
    // A password reset asks without the check, and its request looks like any other.
    if (!server.sliders.hasPassed(checkKeyOf(call)) && !server.codes.allowUnchecked(to))
      throw new Refusal('获取验证码过于频繁，请稍后再试')
    server.codes.send(to)
    return success('验证码已发送')
  },

  async 'auth.login'({ params, data, server }) {
    const regcode = regcodeOf(params)
    const username = text(params.username)
    const byCode = params.mode === 'code'
    const member = (byCode ? findByName : findForPassword)(data, username, regcode)
    if (byCode) {
      if (!member || !server.codes.redeem(recipient(username, regcode), text(params.verifycode)))
        throw new Refusal('验证码错误或已失效')
    }
    else if (!member || !await isPassword(String(params.password ?? ''), member.password)) {
      throw new Refusal('账号或密码错误')
    }
    if (member.banned)
      throw new Refusal('您的账号因违反社区规范已被封禁，如有疑问请联系客服', { error_code: 'ACCOUNT_STATUS_BAN', kefu_url: staticUrl('service.html') })
    return success('登录成功', { redirect: 'home', member: startSession(data, member) })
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
    endSessions(data, member.uid, '密码已修改，请重新登录')
    return success('密码已重置，请重新登录')
  },
}
