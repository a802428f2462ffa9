import type { OrvaneServer } from './app'
import type { ServerReply } from '../src/core/replies'
import type { Member } from './data/members'
import type { Data } from './base/database'

export interface Call {
  /** the query of a GET (all texts), the JSON body of a POST, or the fields of a form */
  params: Record<string, unknown>
  /** the signed-in member, known by the session headers alone */
  member?: Member
  method: 'GET' | 'POST'
  data: Data
  server: OrvaneServer
  request: Request
  /** where it came from */
  address: string
}

/**
 * A plain value is the JSON reply. A handler that doesn't wait is one transaction: what it throws takes back every
 * change, a refusal that it returns keeps them. An asynchronous one opens its own with `data.transaction`.
 */
export type Handler = (call: Call) => unknown

/** By the names that the app calls: "dialog/postchat". */
export type Routes = Record<string, Handler>

/** The app writes "dialog/postchat", its requests carry "dialog.postchat". */
export const routeName = (name: string) => name.replaceAll('.', '/')

interface RefusalFields {
  /** "back", "home", "login" or a page */
  redirect?: string
  error_code?: 'ACCOUNT_STATUS_BAN' | 'SESSION_INVALIDATED'
  kefu_url?: string
  type?: string
  /** what the page makes of the refusal */
  data?: object
}

/** Thrown or returned by a handler, it becomes the reply { message, type: 'error', … }. */
export class Refusal extends Error {
  readonly extra: RefusalFields

  constructor(message: string, extra: RefusalFields = {}) {
    super(message)
    this.extra = extra
  }

  toReply(): ServerReply {
    return { message: this.message, type: 'error', ...this.extra }
  }
}

export function success<Extra extends object>(message: unknown, extra?: Extra) {
  return { message, type: 'success', ...extra } as ServerReply & Extra
}

export function signedIn(call: Call): Member {
  if (!call.member)
    throw new Refusal('请先登录', { redirect: 'login' })
  return call.member
}

/** Whether a parameter is a record of its own. */
export const isFields = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null && !Array.isArray(value)

/** A parameter as trimmed text; anything but text or a number is empty. */
export function text(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value).trim() : ''
}

/** A parameter as ids that are joined by ",". */
export const idsIn = (value: unknown) => text(value).split(',').map(whole).filter(id => id > 0)

/** A parameter as a whole number, 0 when it is none. */
export function whole(value: unknown): number {
  const number = Number(text(value) || 0)
  return Number.isSafeInteger(number) ? number : 0
}
