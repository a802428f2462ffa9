import type { ProviderAccount } from '../data/members'
import type { Call } from '../routing'
import { isRecord, Refusal, text } from '../routing'
import { findByMobile, isMobile, MAINLAND_REGCODE, mobileOf } from './mobileNumbers'
import { SignInProviders } from './providers'

/** A number that no account has yet. This step only accepts mainland numbers, regardless of the region in the sign-in form. */
export function freeMainlandMobile({ params, data }: Call): string {
  const mobile = mobileOf(text(params.mobile), MAINLAND_REGCODE)
  if (!isMobile(mobile, MAINLAND_REGCODE))
    throw new Refusal('手机号格式不正确')
  if (findByMobile(data, mobile, MAINLAND_REGCODE))
    throw new Refusal('该手机号已注册，请更换手机号')
  return mobile
}

/** The provider account that a request proves, either by the provider's code or by the key from an earlier reply. */
export function provenAccount({ params, use }: Call) {
  const userinfo = isRecord(params.userinfo) ? params.userinfo : {}
  const key = text(params.unionId) || text(params.code) || text(userinfo.code)
  const account = use(SignInProviders).keys.peek(key)
  if (!account || account.provider !== params.provider)
    throw new Refusal('授权已失效，请重新登录')
  return { key, account, isShown: Boolean(text(userinfo.nickName)) }
}

/** Asks the app for another step, with which it returns both ids. `unionId` is the key that proves the account. */
export function askFor(step: 'needBindMobile' | 'needBindAccount', { use }: Call, key: string, account: ProviderAccount) {
  const { keys } = use(SignInProviders)
  keys.redeem(key)
  return { [step]: 1, uid: 0, openId: account.openId, unionId: keys.issue(account) }
}
