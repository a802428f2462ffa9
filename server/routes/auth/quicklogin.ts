/*
 * Signs in someone who has proved an account at an outside provider. A known account leads
 * straight to its owner; an unknown one is either bound to an existing member by password or
 * registered with a mobile number. The key from the provider step links these requests and is
 * redeemed only when one of them succeeds, so a client can come back with it after an intermediate
 * answer.
 */
import type { SignInReply } from '../../../src/pages/auth/index/auth.dto'
import { bindProviderAccount, findAccountOwner } from '../../data/members'
import { findInviter, register } from '../../members/registration'
import type { Routes } from '../../routing'
import { Refusal, success, text, whole } from '../../routing'
import { findByName, MAINLAND_REGCODE, regcodeOf } from '../../signIn/mobileNumbers'
import { SignInProviders } from '../../signIn/providers'
import { freeMainlandMobile, provenAccount, askFor } from '../../signIn/providerSteps'
import { signIn } from '../../signIn/sessions'
import { isPasswordOf, isSentCode, sendCode } from '../../signIn/verification'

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
    // Without bind_exist_account nothing is bound yet. The reply names the next step,
    // needBindMobile for a new member or needBindAccount otherwise, and the key stays unspent for
    // it.
    if (!whole(params.bind_exist_account))
      return askFor(whole(params.create_new_account) ? 'needBindMobile' : 'needBindAccount', call, key, account)

    const member = findByName(data, text(params.bind_username), regcodeOf(params))
    // A wrong password is refused before the key is redeemed, so the member can try again with the
    // same key.
    if (!await isPasswordOf(call, member, String(params.bind_password ?? '')) || !member)
      throw new Refusal('账号或密码错误')
    return data.whenFree(() => {
      const session = signIn(data, member)
      // Of two requests at the same time only one may use the key.
      if (!keys.redeem(key))
        throw new Refusal('授权已失效，请重新登录')
      bindProviderAccount(data, member.uid, account)
      return success('绑定成功', { member: session })
    })
  },

  'auth/sendBindCode'(call) {
    sendCode(call, freeMainlandMobile(call), MAINLAND_REGCODE)
    return success('验证码已发送')
  },

  'auth/bindMobile'(call): SignInReply {
    const { params, data, use } = call
    const { key, account, isShown } = provenAccount(call)
    // The account may have found an owner since the first step, for example through a second
    // device, so this is asked again before a member is created.
    if (findAccountOwner(data, account))
      throw new Refusal('该账号已绑定其他会员，请重新登录')
    const mobile = freeMainlandMobile(call)
    if (!isSentCode(call, mobile, MAINLAND_REGCODE, params.verifycode))
      throw new Refusal('验证码错误或已失效')
    // The key is spent only after the code has proved right, so a typing error doesn't force a new
    // round at the provider. Nothing in this handler awaits, so no other request can slip in
    // between reading the key and redeeming it.
    use(SignInProviders).keys.redeem(key)
    // Avatar and nickname are taken over only if isShown is set. Otherwise the name is made from
    // the last four digits: a mobile ending in 1234 becomes 用户1234.
    const member = register(data, {
      ...isShown && { avatar: account.avatar },
      nickname: isShown ? account.nickname : `用户${mobile.slice(-4)}`,
      mobile,
      regcode: MAINLAND_REGCODE,
    }, findInviter(data, params.fromuid))
    // The binding needs the uid that register has just given out, so it can't come earlier.
    bindProviderAccount(data, member.uid, account)
    return success('登录成功', { member: signIn(data, member) })
  },
}
