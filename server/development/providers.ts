/*
 * Plays the sign-in apps: GET lists the nicknames of each provider's accounts, and POST picks an
 * account by its position in that list and returns a code issued for it.
 */
import { Hono } from 'hono'
import type { Server } from '../base/services'
import { text, whole } from '../routing'
import { SignInProviders } from '../signIn/providers'

/** Simulates the apps of the sign-in providers on a phone. */
export function simulation({ use }: Server) {
  const providers = use(SignInProviders)
  const app = new Hono()

  app.get('/', c => c.json(providers.names.map(name => ({ name, accounts: providers.accounts(name).map(account => account.nickname) }))))

  app.post('/', async (c) => {
    const { provider, account: index } = await c.req.json<{ provider: string, account: number }>()
    // Positions count from 0; one beyond the list gives undefined and so the 404 below.
    const account = providers.accounts(text(provider))[whole(index)]
    if (!account)
      return c.json({ message: 'There is no such account' }, 404)
    return c.json({ code: providers.keys.issue(account), openId: account.openId, nickName: account.nickname })
  })

  return app
}
