/*
 * Links a WeChat account to a member in two phases: the key is only peeked at while the checks can
 * still refuse, then redeemed just before the binding is written.
 */
import type { Member } from '../data/members'
import { bindProviderAccount, findAccountOwner } from '../data/members'
import type { Call } from '../routing'
import { isRecord, Refusal, text } from '../routing'
import { SignInProviders } from './providers'

/** Binds the WeChat account that the provider's code proves. */
export function bindWechat({ params, data, use }: Call, member: Member) {
  const key = isRecord(params.userinfo) ? text(params.userinfo.code) : ''
  const account = use(SignInProviders).keys.peek(key)
  if (!account || account.provider !== 'weixin' || params.provider !== 'weixin')
    throw new Refusal('授权已失效，请重试')
  const owner = findAccountOwner(data, account)
  // An account that this member already owns passes and is bound again.
  if (owner && owner.uid !== member.uid)
    throw new Refusal('该微信已绑定其他账号')
  // Redeeming earlier would use up the key even when the binding is refused.
  use(SignInProviders).keys.redeem(key)
  bindProviderAccount(data, member.uid, account)
}
