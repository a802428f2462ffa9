import { CallFailed } from '@/core/callFailed'
import { isServerReply } from '@/core/replies'
import { get } from '@/core/requests'
import type { ContactsManifest, ContactsRefusal, ContactsWindow } from './contactsDirectory.dto'
import { ContactsValidationError } from './format'

interface ErrorFlags {
  /** The request may succeed if it is repeated. */
  transient?: boolean
  retriable?: boolean
  /** The server replied with an error. */
  server?: boolean
  /** The requested revision is outdated. */
  stale?: boolean
  /** The result is no longer needed. */
  cancelled?: boolean
}

export class ContactsRequestError extends Error implements ErrorFlags {
  override readonly name = 'ContactsRequestError'
  readonly code: string
  readonly retriable: boolean
  readonly transient?: boolean
  readonly server?: boolean
  readonly stale?: boolean
  readonly cancelled?: boolean

  constructor(code = 'contacts_request_failed', message = code, { transient, retriable = true, ...flags }: ErrorFlags = {}) {
    super(message)
    this.code = code
    this.retriable = transient === true && retriable
    Object.assign(this, transient && { transient }, flags)
  }
}

/** An error as the store keeps it. */
export interface ContactsErrorRecord {
  code: string
  message: string
  /** ms */
  at: number
}

export const cancelledRequest = () => new ContactsRequestError('contacts_request_cancelled', undefined, { cancelled: true })

/** Sends a request without showing toasts for errors, since the list displays them itself. */
export async function apiGet(route: string, parameters: Record<string, unknown> = {}): Promise<unknown> {
  const reply: unknown = await get<ContactsManifest | ContactsWindow | ContactsRefusal>(route, parameters, { quiet: true }).catch((error: unknown) => {
    if (!(error instanceof CallFailed))
      throw error
    // The core has already informed the member that the session has ended.
    throw error.reason === 'session' ? cancelledRequest() : new ContactsRequestError('contacts_network_failed', error.message, { transient: true })
  })
  if (isServerReply(reply) && !('ok' in reply))
    throw new ContactsRequestError('contacts_server_envelope', String(reply.message || 'contacts_server_envelope'), { server: true })
  return reply
}

export function isRetriableError(error: unknown): boolean {
  const { transient, retriable, server, stale, cancelled } = (error ?? { retriable: false }) as ErrorFlags
  return !cancelled && retriable !== false && !server && !stale && (transient === true || retriable === undefined)
}

export function toRequestError(error: unknown): unknown {
  if (!(error instanceof ContactsValidationError))
    return error
  const { code, message, server, stale } = error
  return new ContactsRequestError(code, message, { server, stale })
}

export function errorRecord(error: unknown, now: () => number): ContactsErrorRecord {
  const { code, message } = (error ?? {}) as { code?: unknown, message?: unknown }
  const textOf = (value: unknown) => typeof value === 'string' ? value : 'contacts_request_failed'
  return { code: textOf(code), message: textOf(message), at: now() }
}
