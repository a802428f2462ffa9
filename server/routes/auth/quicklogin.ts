import type { SignInReply } from '../../../src/pages/auth/index/auth.dto'
import type { ProviderAccount } from '../../data/members'
import type { Call, Routes } from '../../routing'
import { bindProviderAccount, findAccountOwner } from '../../data/members'
import { findInviter, register } from '../../members/registration'
import { isFields, Refusal, success, text, whole } from '../../routing'
import { findByMobile, findByName, isMobile, MAINLAND_REGCODE, mobileOf, regcodeOf } from '../../signIn/mobileNumbers'
import { SignInProviders } from '../../signIn/providers'
import { signIn } from '../../signIn/sessions'
import { isPasswordOf, isSentCode, sendCode } from '../../signIn/verification'

/** The number to bind is always one of the mainland, whatever region the sign-in form shows. */
function freeMobile({ params, data }: Call): string {
  const mobile = mobileOf(text(params.mobile), MAINLAND_REGCODE)
  if (!isMobile(mobile, MAINLAND_REGCODE))
    throw new Refusal('手机号格式不正确')
  if (findByMobile(data, mobile, MAINLAND_REGCODE))
    throw new Refusal('该手机号已注册，请更换手机号')
  return mobile
}

/** The account that a request proves with the provider's code, or with the key that an earlier step was answered with. */
function provenAccount({ params, use }: Call) {
  const userinfo = isFields(params.userinfo) ? params.userinfo : {}
  const key = text(params.unionId) || text(params.code) || text(userinfo.code)
  const account = use(SignInProviders).keys.peek(key)
  if (!account || account.provider !== params.provider)
    throw new Refusal('授权已失效，请重新登录')
  return { key, account, isShown: Boolean(text(userinfo.nickName)) }
}

/** Asks for one more step. The app sends both ids back with it; the second proves that the account was shown here. */
function askFor(step: 'needBindMobile' | 'needBindAccount', { use }: Call, key: string, account: ProviderAccount) {
  const { keys } = use(SignInProviders)
  keys.redeem(key)
  return { [step]: 1, uid: 0, openId: account.openId, unionId: keys.issue(account) }
}

export const routes: Routes = {
  async 'auth/quicklogin'(call): Promise<SignInReply | ReturnType<typeof askFor>> {
    const { params, data, use } = call
    const { keys } = use(SignInProviders)
    const { key, account } = provenAccount(call)
    const owner = findAccountOwner(data, account)
    if (owner) {
      keys.redeem(key)
      return success('登录成功', { member: await data.whenFree(() => signIn(data, owner)) })
    }
    if (!whole(params.bind_exist_account))
      return askFor(whole(params.create_new_account) ? 'needBindMobile' : 'needBindAccount', call, key, account)

    const member = findByName(data, text(params.bind_username), regcodeOf(params))
    if (!await isPasswordOf(call, member, String(params.bind_password ?? '')) || !member)
      throw new Refusal('账号或密码错误')
    return data.whenFree(() => {
      const session = signIn(data, member)
      // Two requests may have waited side by side: the key binds once.
      if (!keys.redeem(key))
        throw new Refusal('授权已失效，请重新登录')
      bindProviderAccount(data, member.uid, account)
      return success('绑定成功', { member: session })
    })
  },

  'auth/sendBindCode'(call) {
    sendCode(call, freeMobile(call), MAINLAND_REGCODE)
    return success('验证码已发送')
  },

  'auth/bindMobile'(call): SignInReply {
    const { params, data, use } = call
    const { key, account, isShown } = provenAccount(call)
    if (findAccountOwner(data, account))
      throw new Refusal('该账号已绑定其他会员，请重新登录')
    const mobile = freeMobile(call)
    if (!isSentCode(call, mobile, MAINLAND_REGCODE, params.verifycode))
      throw new Refusal('验证码错误或已失效')
    use(SignInProviders).keys.redeem(key)
    const member = register(data, {
      ...isShown && { avatar: account.avatar },
      nickname: isShown ? account.nickname : `用户${mobile.slice(-4)}`,
      mobile,
      regcode: MAINLAND_REGCODE,
    }, findInviter(data, params.fromuid))
    bindProviderAccount(data, member.uid, account)
    return success('登录成功', { member: signIn(data, member) })
  },
}
