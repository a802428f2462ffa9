import type { WechatBindingInfo } from '../../src/pages/bind/account/accountBinding.dto'
import type { MobileBindingInfo } from '../../src/pages/bind/mobile/mobileBinding.dto'
import type { Member, ProviderAccount } from '../data/members'
import type { Call, Routes } from '../routing'
import { staticUrl } from '../base/addresses'
import { hashPassword } from '../base/passwords'
import { providerAccountsOf, bindProviderAccount, changeMember, findAccountOwner, providerAccounts } from '../data/members'
import { checkedPassword } from '../members/registration'
import { isFields, Refusal, signedIn, success, text } from '../routing'
import { findByMobile, isMobile, maskedMobile, mobileOf, regcodeOf } from '../signIn/mobileNumbers'
import { SignInProviders } from '../signIn/providers'
import { isSentCode } from '../signIn/verification'

/** A number that the member may take. */
export function freeMobile({ params, data }: Call, member: Member): string {
  const regcode = regcodeOf(params)
  const mobile = mobileOf(text(params.mobile), regcode)
  if (!isMobile(mobile, regcode))
    throw new Refusal('新手机号格式不正确')
  const owner = findByMobile(data, mobile, regcode)
  if (owner)
    throw new Refusal(owner.uid === member.uid ? '该手机号就是您当前绑定的号码' : '该手机号已被其他账号绑定')
  return mobile
}

/** The old number may be typed with or without its country. */
function isOwnMobile(member: Member, typed: string): boolean {
  return mobileOf(typed, member.regcode) === member.mobile || typed.replace(/^\+/, '') === member.regcode + member.mobile
}

const bindable = ['account', 'weixin', 'wxapp']

function boundAccount(accounts: ProviderAccount[], provider: string) {
  const account = accounts.find(account => account.provider === provider)
  return { id: account ? 1 : 0, userinfo: { avatar: account?.avatar ?? '', nickname: account?.nickname ?? '' } }
}

function wechatPage(accounts: ProviderAccount[]): WechatBindingInfo {
  const fan = boundAccount(accounts, 'account')
  return {
    title: '绑定微信',
    // This server hears nothing of followers who leave again.
    hasfocus: fan.id > 0,
    focustext: '长按或截图使用微信识别二维码关注',
    level: 4,
    qrcode: staticUrl('follow.png'),
    account: { fanid: fan.id, ...fan.userinfo },
    weixin: boundAccount(accounts, 'weixin'),
    wxapp: boundAccount(accounts, 'wxapp'),
  }
}

function bindWeixin({ params, data, use }: Call, member: Member) {
  const key = isFields(params.userinfo) ? text(params.userinfo.code) : ''
  const account = use(SignInProviders).keys.peek(key)
  if (!account || account.provider !== 'weixin' || params.provider !== 'weixin')
    throw new Refusal('授权已失效，请重试')
  const owner = findAccountOwner(data, account)
  if (owner && owner.uid !== member.uid)
    throw new Refusal('该微信已绑定其他账号')
  use(SignInProviders).keys.redeem(key)
  bindProviderAccount(data, member.uid, account)
  return success('绑定成功')
}

/** With the password of who has none yet. */
function bindMobile(call: Call, member: Member, password?: string) {
  const { params, data } = call
  if (member.mobile && !isOwnMobile(member, text(params.oldmobile)))
    throw new Refusal('原手机号不正确')
  const mobile = freeMobile(call, member)
  const regcode = regcodeOf(params)
  if (!isSentCode(call, mobile, regcode, params.verifycode))
    throw new Refusal('验证码错误或已失效')
  changeMember(data, member, { mobile, regcode, ...password && { password } })
  return success('绑定成功')
}

export const routes: Routes = {
  async 'bind/mobile'(call) {
    const { params, data } = call
    const member = signedIn(call)
    const needpassword = !member.password
    if (call.method === 'GET')
      return { title: '绑定手机号', verifycode: true, mobile: maskedMobile(member.mobile), needpassword } satisfies MobileBindingInfo
    if (!needpassword)
      return data.whenFree(() => bindMobile(call, member))

    const password = checkedPassword(params.password)
    if (password !== params.repassword)
      throw new Refusal('两次输入的登录密码不一致')
    const hash = await hashPassword(password)
    return data.whenFree(() => bindMobile(call, member, hash))
  },

  'bind/account'(call) {
    const member = signedIn(call)
    return call.method === 'GET' ? wechatPage(providerAccountsOf(call.data, member.uid)) : bindWeixin(call, member)
  },

  'bind/unbind'(call) {
    const { uid } = signedIn(call)
    const provider = text(call.params.provider)
    if (!bindable.includes(provider))
      throw new Refusal('参数错误')
    call.data.remove(providerAccounts, { uid, provider })
    return success('解绑成功')
  },
}
