import { core } from '@/core'
import { isRecord } from '@/shared/values'

/** A link to send into chats. */
interface WebShare {
  title: string
  url: string
  cover?: string
  desc?: string
  /** what else the server is to make of it */
  [field: string]: unknown
}

let preparing = false

/** Prepares a message with the link and opens the choice of conversations for it; false when the server refused. */
export async function shareIntoChat(share: WebShare, query: { spct?: string, tab?: string, fp?: string } = {}): Promise<boolean> {
  // A second tap would prepare a second message.
  if (preparing)
    return false
  preparing = true
  try {
    const reply = await core.post('dialog/shareweb', share)
    if (!core.isSuccess(reply) || !isRecord(reply.message)) {
      core.report(reply)
      return false
    }
    core.navito('dialog/share', { mid: reply.message.id, fp: 'web', ...query })
    return true
  }
  finally {
    preparing = false
  }
}
