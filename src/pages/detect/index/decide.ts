import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'

/** Sends what the reviewer has decided, and shows what the server says. True when it agreed. */
export async function decide(route: string, data: Record<string, unknown>): Promise<boolean> {
  const reply = await core.post<ServerReply>(route, data)
  core.report(reply)
  return core.isSuccess(reply)
}
