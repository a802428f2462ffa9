import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'

/** Sends a decision of the reviewer and shows the server's message. Returns true if the server has accepted the decision. */
export async function decide(route: string, data: Record<string, unknown>): Promise<boolean> {
  const reply = await core.post<ServerReply>(route, data)
  core.report(reply)
  return core.isSuccess(reply)
}
