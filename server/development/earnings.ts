/*
 * Resets what a member can collect to known amounts. It can be repeated, since old earnings of the
 * same kinds and today's dividend are removed before new rows are added.
 */
import { Hono } from 'hono'
import { dayText, now } from '../base/dates'
import type { Server } from '../base/services'
import { dividends } from '../data/advertising'
import { earnings } from '../data/rewards'
import { text, whole } from '../routing'

const kinds = ['commission', 'allowance', 'dividend'] as const

/** Gives a member all kinds of earnings to collect. With a `limit`, the commission can't be collected yet. */
export const routes = ({ data }: Server) => new Hono().post('/', async (c) => {
  const asked = await c.req.json<{ uid: number, limit?: string }>()
  const uid = whole(asked.uid)
  // Anything but the two known limits becomes an empty text, which leaves the commission
  // collectable.
  const limit = (['group', 'package'] as const).find(limit => limit === text(asked.limit)) ?? ''
  data.transaction(() => kinds.forEach((kind, index) => {
    data.remove(earnings, { uid, kind })
    // Gives 1250, 2500 and 3750 cents, in the order of `kinds`.
    data.add(earnings, { uid, kind, cents: 1250 * (index + 1), limit: kind === 'commission' ? limit : '' })
  }))
  const day = dayText(now())
  data.remove(dividends, { uid, day })
  data.add(dividends, { uid, day, group_key: 'A', cents: 3750 })
  return c.json(data.rows(earnings, { uid }))
})
