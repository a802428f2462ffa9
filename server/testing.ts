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
    const request = new Request(url, init)
    request.headers.set('x-auth-token', session.token)
    request.headers.set('x-session-id', session.session_id!)
    return await (await app.fetch(request)).json() as T
  }

  return {
    events,
    get: <T = Fields>(route: string, query?: Fields) => call<T>(route, {}, query),
    post: <T = Fields>(route: string, body: Fields) => call<T>(route, { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify(body) }),
    upload<T = Fields>(route: string, file: BlobPart, fields: Record<string, string> = {}) {
      const form = new FormData()
      Object.entries(fields).forEach(([name, value]) => form.set(name, value))
      form.set('file', new File([file], 'file'))
      return call<T>(route, { method: 'POST', body: form })
    },
  }
}
