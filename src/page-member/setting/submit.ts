import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'

/** Posts what the member has filled in; without an answer they hear `failure`. */
export async function submit(route: string, fields: Record<string, unknown>, failure: string): Promise<ServerReply> {
  try {
    return await core.post<ServerReply>(route, fields, { quiet: true })
  }
  catch (error) {
    // Whose session has ended hears of that instead.
    if (error instanceof CallFailed && error.reason !== 'session')
      core.toast(failure)
    throw error
  }
}
