import { staticUrl } from '../base/addresses'
import { ExpiringTokens } from '../base/expiringTokens'
import type { ProviderAccount } from '../data/members'

/** milliseconds */
const KEY_LIFETIME = 30 * 60_000

const simulatedAccounts = [
  { nickname: '山间清风', avatar: staticUrl('avatars/3.svg') },
  { nickname: '夜里的猫', avatar: staticUrl('avatars/7.svg') },
  { nickname: '海边的信', avatar: staticUrl('avatars/5.svg') },
]

/**
 * Simulates signing in through WeChat, QQ and Weibo: it has a few accounts, and issues keys that prove to this server
 * which account a phone has signed in with.
 */
export class SignInProviders {
  readonly names = ['weixin', 'qq', 'sinaweibo']
  /** valid long enough for the steps of binding an account */
  readonly keys = new ExpiringTokens<ProviderAccount>(KEY_LIFETIME)

  accounts(provider: string): ProviderAccount[] {
    return this.names.includes(provider) ? simulatedAccounts.map((person, index) => ({ provider, openId: `${provider}-${index + 1}`, ...person })) : []
  }
}
