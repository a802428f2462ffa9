/*
 * Lets a signed-in member bind a mobile number or WeChat accounts and undo the latter. For both
 * kinds of binding a GET describes the page and any other method carries it out. The WeChat page
 * is put together from the member's provider accounts, which are loaded once and searched for each
 * provider.
 */
import type { WechatBindingInfo } from '../../src/pages/bind/account/accountBinding.dto'
import type { MobileBindingInfo } from '../../src/pages/bind/mobile/mobileBinding.dto'
import { staticUrl } from '../base/addresses'
import { hashPassword } from '../base/passwords'
import type { ProviderAccount } from '../data/members'
import { providerAccountsOf, providerAccounts } from '../data/members'
import { checkedPassword } from '../members/registration'
import type { Routes } from '../routing'
import { Refusal, signedIn, success, text } from '../routing'
import { bindMobile } from '../signIn/mobileBinding'
import { maskedMobile } from '../signIn/mobileNumbers'
import { bindWechat } from '../signIn/wechatBinding'

/**
 * The providers a member may unbind. The same names are looked up for the WeChat page, so a new
 * provider has to be added in both places.
 */
const bindable = ['account', 'weixin', 'wxapp']

function boundAccount(accounts: ProviderAccount[], provider: string) {
  const account = accounts.find(account => account.provider === provider)
  // The id is only a flag, 1 for bound and 0 for not, and no database key. Missing accounts give
  // empty strings, so the page needn't handle undefined.
  return { id: account ? 1 : 0, userinfo: { avatar: account?.avatar ?? '', nickname: account?.nickname ?? '' } }
}

function wechatPage(accounts: ProviderAccount[]): WechatBindingInfo {
  // The "account" provider stands for following the official account, so its flag decides
  // hasfocus.
  const fan = boundAccount(accounts, 'account')
  return {
    title: '绑定微信',
    // Nobody tells this server when a follower leaves again.
    hasfocus: fan.id > 0,
    focustext: '长按或截图使用微信识别二维码关注',
    level: 4,
    qrcode: staticUrl('follow.png'),
    account: { fanid: fan.id, ...fan.userinfo },
    weixin: boundAccount(accounts, 'weixin'),
    wxapp: boundAccount(accounts, 'wxapp'),
  }
}

export const routes: Routes = {
  async 'bind/mobile'(call) {
    const { params, data } = call
    const member = signedIn(call)
    // A member without a stored password has to choose one along with the number. The GET reply
    // tells the page so, and the same value steers the later request.
    const needpassword = !member.password
    if (call.method === 'GET')
      return { title: '绑定手机号', verifycode: true, mobile: maskedMobile(member.mobile), needpassword } satisfies MobileBindingInfo
    // Members who have a password take this way, and any password they send along is ignored.
    if (!needpassword)
      return data.whenFree(() => bindMobile(call, member))

    const password = checkedPassword(params.password)
    if (password !== params.repassword)
      throw new Refusal('两次输入的登录密码不一致')
    // Hashing is awaited before whenFree, and the finished hash goes to bindMobile, so number and
    // password are handled in one call.
    const hash = await hashPassword(password)
    return data.whenFree(() => bindMobile(call, member, hash))
  },

  'bind/account'(call) {
    const member = signedIn(call)
    if (call.method === 'GET')
      return wechatPage(providerAccountsOf(call.data, member.uid))
    bindWechat(call, member)
    return success('绑定成功')
  },

  'bind/unbind'(call) {
    const { uid } = signedIn(call)
    const provider = text(call.params.provider)
    // A name outside the list is refused, so accounts of other providers can't be removed this
    // way.
    if (!bindable.includes(provider))
      throw new Refusal('参数错误')
    // The uid comes from the session, which limits the removal to the member's own accounts.
    call.data.remove(providerAccounts, { uid, provider })
    return success('解绑成功')
  },
}
