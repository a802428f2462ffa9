import type { ServerReply } from '../src/core/reply.dto'
import { Refusal } from './base/refusal'
import type { Server } from './base/services'
import type { Member } from './data/members'

// So that route files need only one import for these.
export { Refusal } from './base/refusal'
export { idsIn, parseFields, text, whole } from './base/params'
export { isRecord } from '../src/shared/values'

export interface Call extends Server {
  /** the query of a GET (all texts), the JSON body of a POST, or the fields of a form */
  params: Record<string, unknown>
  /** the signed-in member, identified by the session headers only */
  member?: Member
  method: 'GET' | 'POST'
  request: Request
  /** the client's IP address */
  address: string
}

/**
 * Returns the JSON reply. A synchronous handler runs in one transaction: an error rolls back its changes, a refusal
 * that it returns keeps them. An asynchronous handler awaits first and then writes in `data.whenFree(() => …)`.
 */
export type Handler = (call: Call) => unknown

/** Handlers by the routes that the app calls, such as "dialog/postchat". */
export type Routes = Record<string, Handler>

/** Requests may name the route "dialog/postchat" as "dialog.postchat". */
export const routeName = (name: string) => name.replaceAll('.', '/')

export function success<Extra extends object>(message: unknown, extra?: Extra) {
  return { message, type: 'success', ...extra } as ServerReply & Extra
}

export function signedIn({ member }: Pick<Call, 'member'>): Member {
  if (!member)
    throw new Refusal('请先登录', { redirect: 'login' })
  return member
}
