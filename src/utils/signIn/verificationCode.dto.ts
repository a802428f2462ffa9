import type { ServerReply } from '@/core/reply.dto'

/** Where "member/autosendcode" has sent a code; the type is "none" when the member can't get any. */
export interface CodeReply extends ServerReply {
  message?: { sendtype?: string, account?: string }
}
