import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { isRecord } from '@/shared/values'

/** A link to share in chats. */
interface WebShare {
  title: string
  url: string
  cover?: string
  desc?: string
  /** further fields for the server */
  [field: string]: unknown
}

// A double tap would create two messages.
const { runExclusive } = useBusy()

/** Creates a message with the link and opens the page to choose its conversations. False when the server refuses. */
export async function shareIntoChat(share: WebShare, query: { spct?: string, tab?: string, fp?: string } = {}): Promise<boolean> {
  return await runExclusive(async () => {
    const reply = await core.post<ServerReply>('dialog/shareweb', share)
    if (!core.isSuccess(reply) || !isRecord(reply.message)) {
      core.report(reply)
      return false
    }
    core.navito('dialog/share', { mid: reply.message.id, fp: 'web', ...query })
    return true
  }) ?? false
}
