import type { ServerReply } from '../../src/core/reply.dto'

interface RefusalFields {
  /** "back", "home", "login" or a page */
  redirect?: string
  error_code?: 'ACCOUNT_STATUS_BAN' | 'SESSION_INVALIDATED'
  kefu_url?: string
  type?: string
  /** details that the page handles itself */
  data?: object
}

/**
 * An error that the member may read. A handler throws or returns it, and the reply is { message, type: 'error', … }.
 */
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
