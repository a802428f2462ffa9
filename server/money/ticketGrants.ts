import { sql } from 'drizzle-orm'
import { Hono } from 'hono'
import type { Data } from '../base/database'
import type { Order } from '../data/orders'
import { ticketGrants } from '../data/ticketGrants'
import { text } from '../routing'
import { memberOfToken } from '../signIn/sessions'
import { move } from './ledger'

/** flow tickets for every 100 yuan */
const RATIO = 20

const ticketsFor = (cents: number) => Math.floor(cents * RATIO / 10_000)

/**
 * The net amount that the member has given to groups, in cents: their red packets, less what they received from red
 * packets in groups, and less what members who opened theirs have paid back in other ways.
 */
function given(data: Data, uid: number): number {
  const found = data.db.get<{ cents: number }>(sql`
    WITH
      packets AS (SELECT id, tid, uid, cents FROM redpackets WHERE account = 'credit2' AND gid <> 0),
      takers AS (
        SELECT claims.uid, sum(claims.cents) AS cents
        FROM redpacket_claims claims JOIN packets ON packets.id = claims.rid
        WHERE packets.uid = ${uid} AND claims.uid <> ${uid} GROUP BY claims.uid
      ),
      income AS (
        SELECT movements.cents, movements.tid IN (SELECT tid FROM packets) AS from_group, iif(movements.peer, movements.peer, orders.payer) AS payer
        FROM movements LEFT JOIN orders ON orders.tid = movements.tid
        WHERE movements.uid = ${uid} AND movements.account = 'credit2' AND movements.cents > 0
      )
    SELECT
      (SELECT total(cents) FROM packets WHERE uid = ${uid})
      - (SELECT total(cents) FROM income WHERE from_group)
      - (SELECT total(min(takers.cents, (SELECT total(cents) FROM income WHERE payer = takers.uid AND NOT from_group))) FROM takers) AS cents`)
  return found?.cents ?? 0
}

/**
 * Grants flow tickets for a paid red packet to a group, within the delivery of its order. Sending the same money again
 * earns none.
 */
export function grantTickets(data: Data, { tid, uid, cents }: Order, gid: number) {
  const earned = data.rows(ticketGrants, { uid }).reduce((sum, grant) => sum + grant.granted, 0)
  const granted = Math.min(ticketsFor(cents), ticketsFor(given(data, uid)) - earned)
  if (granted <= 0)
    return
  data.add(ticketGrants, { tid, uid, gid, cents, ratio: RATIO, granted })
  move(data, { account: 'credit1', to: uid, cents: granted * 100, remark: '发群红包赠送', tid })
}

/**
 * The cashier asks here for the tickets that an order earned. Unlike other routes, it identifies the member by the
 * token header alone.
 */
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
