import type { Data } from '../base/database'
import type { Order } from '../data/credit'
import { and, eq, ne } from 'drizzle-orm'
import { Hono } from 'hono'
import { move, ticketGrants } from '../data/credit'
import { redpackets } from '../data/redpackets'
import { text } from '../routing'
import { memberOfToken } from '../signIn/sessions'

/** Flow tickets for every 100 yuan. */
const RATIO = 20

const ticketsFor = (cents: number) => Math.floor(cents * RATIO / 10_000)

/** What the member has given to groups and hasn't got back. */
function given(data: Data, uid: number): number {
  const packets = data.db.select().from(redpackets).where(and(eq(redpackets.uid, uid), eq(redpackets.account, 'credit2'), ne(redpackets.gid, 0))).all()
  return packets.reduce((sum, { cents, returned, shares }) => sum + cents - (returned ? shares.reduce((left, share) => left + share, 0) : 0), 0)
}

/** Thanks whoever paid for a red packet to a group; for the delivery of such an order. Money that comes back and goes out again earns nothing more. */
export function grantTickets(data: Data, { tid, uid, cents }: Order, gid: number) {
  const earned = data.rows(ticketGrants, { uid }).reduce((sum, grant) => sum + grant.granted, 0)
  const granted = Math.min(ticketsFor(cents), ticketsFor(given(data, uid)) - earned)
  if (granted <= 0)
    return
  data.add(ticketGrants, { tid, uid, gid, cents, ratio: RATIO, granted })
  move(data, { account: 'credit1', to: uid, cents: granted * 100, remark: '发群红包赠送', tid })
}

/** Tells the cashier what a paid order earned. It lies beside the other routes and knows members by their token alone. */
export function ticketGrantRoutes(data: Data) {
  const app = new Hono()
  app.get('/result', (c) => {
    const member = memberOfToken(data, c.req.header('x-auth-token') ?? '')
    const grant = member && data.find(ticketGrants, { tid: text(c.req.query('tid')), uid: member.uid })
    const { granted = 0, ratio: ratio_snapshot = 0, gid = 0, cents: amount_fen = 0 } = grant ?? {}
    return c.json({ type: 'success', granted, ratio_snapshot, gid, amount_fen })
  })
  return app
}
