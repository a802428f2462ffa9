import { sql, sum } from 'drizzle-orm'
import { desensitize } from '../src/shared/desensitize'
import { createApp, type OrvaneServer } from './app'
import type { SocketEvent } from './base/outbox'
import { accounts, movements, SITE } from './data/accounts'
import { findMember } from './data/members'
import { startSession } from './signIn/sessions'

type Fields = Record<string, unknown>

const withJson = (body: object) => ({ method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify(body) })

const routeAddress = (route: string) => `http://localhost/api/m/velmora?i=1&r=${route}`

/** Calls a route without a session. */
export const callAsVisitor = <T = Fields>(app: OrvaneServer, route: string, body?: object) => send<T>(app, routeAddress(route), body)

export async function send<T = Fields>(app: OrvaneServer, address: string, body?: object): Promise<T> {
  return await (await app.fetch(new Request(new URL(address, 'http://localhost'), body && withJson(body)))).json() as T
}

/** A phone with a sample member signed in: it calls routes and collects the events of its socket. */
export function phone(app: OrvaneServer, uid: number) {
  const session = startSession(app.data, findMember(app.data, uid)!)
  const events: SocketEvent[] = []
  app.data.outbox.connect({ uid, session: '', send: event => events.push(event), close: () => {} })

  async function call<T>(route: string, init: RequestInit, query: Fields = {}): Promise<T> {
    const url = new URL(routeAddress(route))
    for (const [name, value] of Object.entries(query))
      url.searchParams.set(name, String(value))
    const request = new Request(url, init)
    request.headers.set('x-auth-token', session.token)
    request.headers.set('x-session-id', session.session_id!)
    return await (await app.fetch(request)).json() as T
  }

  return {
    events,
    get: <T = Fields>(route: string, query?: Fields) => call<T>(route, {}, query),
    post: <T = Fields>(route: string, body: Fields) => call<T>(route, withJson(body)),
    upload<T = Fields>(route: string, file: BlobPart, fields: Record<string, string> = {}) {
      const form = new FormData()
      Object.entries(fields).forEach(([name, value]) => form.set(name, value))
      form.set('file', new File([file], 'file'))
      return call<T>(route, { method: 'POST', body: form })
    },
  }
}

export type Phone = ReturnType<typeof phone>

/** Creates a server with fresh sample data, and phones of these sample members. */
export function start<Uids extends number[]>(...uids: Uids) {
  const app = createApp({ development: true, tools: true })
  return [app, ...uids.map(uid => phone(app, uid))] as [OrvaneServer, ...{ [At in keyof Uids]: Phone }]
}

/** The pay password of the sample members, encoded as their phones send it. */
export const passportOf = (uid: number) => desensitize('135246', String(uid))

/**
 * Accounts that are overdrawn or don't equal the sum of their movements, and the total of all movements unless it is 0.
 */
export function ledgerFaults({ data: { db } }: OrvaneServer): unknown[] {
  const moved = sql<number>`coalesce((SELECT sum(cents) FROM movements WHERE movements.uid = accounts.uid AND movements.account = accounts.account), 0)`
  const faults = db.select({ uid: accounts.uid, account: accounts.account, held: accounts.cents, moved }).from(accounts).all()
    .filter(({ uid, held, moved }) => held !== moved || (uid !== SITE && held < 0))
  const rest = db.select({ cents: sum(movements.cents).mapWith(Number) }).from(movements).get()
  return rest?.cents ? [...faults, rest] : faults
}
