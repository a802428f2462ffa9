import type { Member } from '../data/members'
import type { Call, Routes } from '../routing'
import { staticUrl } from '../addresses'
import { findByMobile, isMobile, maskedMobile, mobileOf, recipient, regcodeOf } from '../numbers'
import { hashPassword } from '../passwords'
import { checkedPassword } from '../registration'
import { isFields, Refusal, signedIn, success, text } from '../routing'
import { sendCode } from '../verification'
import { findOwner } from './provider'

/** What a member has to do before anything else. */
export const pendingStep = (member: Member) => member.mobile ? undefined : 'bind/mobile'

function freeMobile({ params, data }: Call, member: Member): string {
  const regcode = regcodeOf(params)
  const mobile = mobileOf(text(params.mobile), regcode)
  if (!isMobile(mobile, regcode))
    throw new Refusal('新手机号格式不正确')
  const owner = findByMobile(data, mobile, regcode)
  if (owner)
    throw new Refusal(owner === member ? '该手机号就是您当前绑定的号码' : '该手机号已被其他账号绑定')
  return mobile
}

/** The old number may be typed with or without its country. */
function isOwnMobile(member: Member, typed: string): boolean {
  return mobileOf(typed, member.regcode) === member.mobile || typed.replace(/^\+/, '') === member.regcode + member.mobile
}

const bindable = ['account', 'weixin', 'wxapp']

function boundAccount(member: Member, provider: string) {
  const account = member.accounts.find(account => account.provider === provider)
  return { id: account ? 1 : 0, userinfo: { avatar: account?.avatar ?? '', nickname: account?.nickname ?? '' } }
}

function wechatPage(member: Member) {
  const fan = boundAccount(member, 'account')
  return {
    title: '绑定微信',
    // This server hears nothing of followers who leave again.
    hasfocus: fan.id > 0,
    focustext: '长按或截图使用微信识别二维码关注',
    level: 4,
    qrcode: staticUrl('follow.png'),
    account: { fanid: fan.id, ...fan.userinfo },
    weixin: boundAccount(member, 'weixin'),
    wxapp: boundAccount(member, 'wxapp'),
  }
}

function bindWeixin({ params, data, server }: Call, member: Member) {
  const key = isFields(params.userinfo) ? text(params.userinfo.code) : ''
  const account = server.providers.accountOf(key)
  if (!account || account.provider !== 'weixin' || params.provider !== 'weixin')
    throw new Refusal('授权已失效，请重试')
  const owner = findOwner(data, account)
  if (owner && owner !== member)
    throw new Refusal('该微信已绑定其他账号')
  server.providers.spend(key)
  member.accounts = [...member.accounts.filter(({ provider }) => provider !== 'weixin'), account]
  return success('绑定成功')
}

export const bindRoutes: Routes = {
  'bind.mobile': (call) => {
    const member = signedIn(call)
    const needpassword = !member.password
    if (call.method === 'GET')
      return { title: '绑定手机号', verifycode: true, mobile: maskedMobile(member.mobile), needpassword }

    const { params, server } = call
    if (member.mobile && !isOwnMobile(member, text(params.oldmobile)))
      throw new Refusal('原手机号不正确')
    const mobile = freeMobile(call, member)
    const password = needpassword ? checkedPassword(params.password) : ''
    if (needpassword && password !== params.repassword)
      throw new Refusal('两次输入的登录密码不一致')
    const regcode = regcodeOf(params)
    if (!server.codes.redeem(recipient(mobile, regcode), text(params.verifycode)))
      throw new Refusal('验证码错误或已失效')
    Object.assign(member, { mobile, regcode, ...password && { password: hashPassword(password) } })
    return success('绑定成功')
  },

  'member.sendcode': (call) => {
    sendCode(call, freeMobile(call, signedIn(call)), regcodeOf(call.params))
    return success('验证码已发送')
  },

  'bind.account': (call) => {
    const member = signedIn(call)
    return call.method === 'GET' ? wechatPage(member) : bindWeixin(call, member)
  },

  'bind.unbind': (call) => {
    const member = signedIn(call)
    const kind = text(call.params.provider)
    if (!bindable.includes(kind))
      throw new Refusal('参数错误')
    member.accounts = member.accounts.filter(({ provider }) => provider !== kind)
    return success('解绑成功')
  },
}
