import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'

/** Posts a form. If there is no reply, the member sees `failure`. */
export async function submit(route: string, fields: Record<string, unknown>, failure: string): Promise<ServerReply> {
  try {
    return await core.post<ServerReply>(route, fields, { quiet: true })
  }
  catch (error) {
    // An ended session has its own message.
    if (error instanceof CallFailed && error.reason !== 'session')
      core.toast(failure)
    throw error
  }
}
