import type { ProviderAccount } from '../data/members'
import { Hono } from 'hono'
import { staticUrl } from '../base/addresses'
import { text, whole } from '../routing'
import { Tickets } from '../base/tickets'

const VALID_MILLISECONDS = 30 * 60_000

const people = [
  { nickname: '山间清风', avatar: staticUrl('avatars/3.svg') },
  { nickname: '夜里的猫', avatar: staticUrl('avatars/7.svg') },
  { nickname: '海边的信', avatar: staticUrl('avatars/5.svg') },
]

/**
 * Stands in for WeChat, QQ and Weibo: it has accounts that a phone signs in with, and hands out keys that
 * prove to this server whose account it was.
 */
export class Providers {
  readonly names = ['weixin', 'qq', 'sinaweibo']
  /** Each proves whose account it was, and stays good while its owner is still busy with the steps of a binding. */
  readonly keys = new Tickets<ProviderAccount>(VALID_MILLISECONDS)

  accounts(provider: string): ProviderAccount[] {
    return this.names.includes(provider) ? people.map((person, index) => ({ provider, openId: `${provider}-${index + 1}`, ...person })) : []
  }
}

/** The phone's end: what the providers' own apps would do. */
export function providerRoutes(providers: Providers) {
  const app = new Hono()

  app.get('/', c => c.json(providers.names.map(name => ({ name, accounts: providers.accounts(name).map(account => account.nickname) }))))

  app.post('/', async (c) => {
    const { provider, account: index } = await c.req.json<{ provider: string, account: number }>()
    const account = providers.accounts(text(provider))[whole(index)]
    if (!account)
      return c.json({ message: 'There is no such account' }, 404)
    return c.json({ code: providers.keys.issue(account), openId: account.openId, nickName: account.nickname })
  })

  return app
}
