import type { ProviderAccount } from '../data/members'
import { staticUrl } from '../base/addresses'
import { ExpiringTokens } from '../base/expiringTokens'

const KEY_LIFETIME = 30 * 60_000

const sampleAccounts = [
  { nickname: '山间清风', avatar: staticUrl('avatars/3.svg') },
  { nickname: '夜里的猫', avatar: staticUrl('avatars/7.svg') },
  { nickname: '海边的信', avatar: staticUrl('avatars/5.svg') },
]

/**
 * Stands in for WeChat, QQ and Weibo: it has accounts that a phone signs in with, and hands out keys that
 * prove to this server whose account it was.
 */
export class SignInProviders {
  readonly names = ['weixin', 'qq', 'sinaweibo']
  /** Each proves whose account it was, and stays good while its owner is still busy with the steps of a binding. */
  readonly keys = new ExpiringTokens<ProviderAccount>(KEY_LIFETIME)

  accounts(provider: string): ProviderAccount[] {
    return this.names.includes(provider) ? sampleAccounts.map((person, index) => ({ provider, openId: `${provider}-${index + 1}`, ...person })) : []
  }
}
