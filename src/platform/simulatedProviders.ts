/*
 * Plays the sign-in providers with sample accounts that the local server hands out. `signIn` lets
 * the member pick an account and keeps the server's answer per provider. `userInfo` and
 * `userProfile` read from that store, so `signIn` has to come first.
 */
import { request } from './http'
import type { ProviderService, ProviderUser } from './signInProviders'
import { showActionSheet, showModal } from './ui'

interface Provider {
  name: string
  accounts: string[]
}

interface Authorisation extends ProviderUser {
  code: string
}

const address = '/development/providers'
const titles: Record<string, string> = { weixin: '微信', qq: 'QQ', sinaweibo: '微博' }

const authorisations = new Map<string, Authorisation>()

async function accounts(): Promise<Provider[]> {
  const { data } = await request({ url: address })
  return Array.isArray(data) ? data as Provider[] : []
}

/** Instead of the provider's app, a menu offers the sample accounts of the local server. */
export const simulatedProviders: ProviderService = {
  list: async () => (await accounts()).map(({ name }) => name),

  async signIn(provider) {
    // An unknown provider, or an answer that is no list, leaves the menu without names instead of
    // failing here.
    const names = (await accounts()).find(({ name }) => name === provider)?.accounts ?? []
    const account = await showActionSheet(names, { title: `选择${titles[provider]}账号（模拟）` })
    if (account === undefined)
      throw new Error('用户取消授权')
    const { status, data } = await request({ url: address, method: 'POST', data: { provider, account } })
    if (status !== 200)
      throw new Error('授权服务无响应')
    const authorisation = data as Authorisation
    authorisations.set(provider, authorisation)
    // The other providers get an empty object, though their code stays in the stored record and
    // comes back with `userInfo`.
    return provider === 'weixin' ? { code: authorisation.code } : {}
  },

  async userInfo(provider) {
    const authorisation = authorisations.get(provider)
    if (!authorisation)
      throw new Error('尚未授权')
    // A copy, so that a caller who changes its fields leaves the stored record as it was.
    return { ...authorisation }
  },

  async userProfile(reason) {
    const { confirmed } = await showModal({ title: '获取你的昵称、头像（模拟）', content: reason, confirmText: '允许', cancelText: '拒绝' })
    if (!confirmed)
      throw new Error('用户拒绝授权')
    // Without an earlier "weixin" sign-in this doesn't reject: `nickName` is just undefined.
    return { nickName: authorisations.get('weixin')?.nickName }
  },
}
