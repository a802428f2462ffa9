import type { ServerReply } from '../src/core/reply.dto'
import type { Server } from './base/services'
import type { Member } from './data/members'
import { Refusal } from './base/refusal'

// What handlers are written with, in one import.
export { Refusal } from './base/refusal'
export { parseFields, idsIn, isFields, text, whole } from './base/params'

export interface Call extends Server {
  /** the query of a GET (all texts), the JSON body of a POST, or the fields of a form */
  params: Record<string, unknown>
  /** the signed-in member, known by the session headers alone */
  member?: Member
  method: 'GET' | 'POST'
  request: Request
  /** where it came from */
  address: string
}

/**
 * A plain value is the JSON reply. A handler that doesn't wait is one transaction: what it throws takes back every
 * change, a refusal that it returns keeps them. An asynchronous one awaits first, and then writes in one of its own: `data.whenFree(() => …)`.
 */
export type Handler = (call: Call) => unknown

/** By the names that the app calls: "dialog/postchat". */
export type Routes = Record<string, Handler>

/** The app writes "dialog/postchat", its requests carry "dialog.postchat". */
export const routeName = (name: string) => name.replaceAll('.', '/')

export function success<Extra extends object>(message: unknown, extra?: Extra) {
  return { message, type: 'success', ...extra } as ServerReply & Extra
}

export function signedIn({ member }: Pick<Call, 'member'>): Member {
  if (!member)
    throw new Refusal('请先登录', { redirect: 'login' })
  return member
}
