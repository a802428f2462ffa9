import { Hono } from 'hono'
import type { Server } from '../base/services'
import { whole } from '../routing'
import { SignInTokens } from '../signIn/signInTokens'

/** An address that opens the app with this member signed in. */
export const routes = ({ use }: Server) => new Hono().post('/', async (c) => {
  const { uid } = await c.req.json<{ uid: number }>()
  return c.json({ url: `${new URL(c.req.url).origin}/?state=${use(SignInTokens).issue(whole(uid))}` })
})
