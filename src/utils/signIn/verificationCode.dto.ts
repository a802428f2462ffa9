import type { ServerReply } from '@/core/reply.dto'

/**
 * The reply of "member/autosendcode" with the receiver of the code. The type is "none" when the member has neither a
 * phone number nor an e-mail address.
 */
export interface CodeReply extends ServerReply {
  message?: { sendtype?: string, account?: string }
}
