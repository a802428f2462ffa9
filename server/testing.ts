import type { OrvaneServer } from './app'
import type { SocketEvent } from './outbox'
import { findMember } from './data/members'
import { startSession } from './sessions'

type Fields = Record<string, unknown>

/** A signed-in sample member's phone: it calls routes and collects what its socket gets. */
export function phone(app: OrvaneServer, uid: number) {
  const session = startSession(app.data, findMember(app.data, uid)!)
  const events: SocketEvent[] = []
  app.data.outbox.open({ uid, session: '', send: event => events.push(event), close: () => {} })

  async function call<T>(route: string, init: RequestInit, query: Fields = {}): Promise<T> {
    const url = new URL(`http://localhost/api/m/velmora?i=1&r=${route}`)
    for (const [name, value] of Object.entries(query))
      url.searchParams.set(name, String(value))
    const headers = { 'content-type': 'application/json', 'x-auth-token': session.token, 'x-session-id': session.session_id! }
    return await (await app.fetch(new Request(url, { ...init, headers }))).json() as T
  }

  return {
    events,
    get: <T = Fields>(route: string, query?: Fields) => call<T>(route, {}, query),
    post: <T = Fields>(route: string, body: Fields) => call<T>(route, { method: 'POST', body: JSON.stringify(body) }),
  }
}
