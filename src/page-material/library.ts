import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { isRecord } from '@/shared/values'
import type { LibraryReply, MaterialCategory } from '@/utils/materialForward/materialForward.dto'
import { isRefused } from '@/utils/requests/replyPayload'

interface Post {
  /** @shaped */
  <Reply extends object>(route: string, data: Record<string, unknown>): Promise<Reply>
}

/**
 * Calls a route of the library. When the server refuses, shows its message, or `refusal` if it has none, and resolves
 * with false.
 */
export async function askLibrary(action: string, data: object, refusal: string, post: Post = core.post): Promise<boolean> {
  const reply = await post<LibraryReply & ServerReply>(`groupmaterial/${action}`, { ...data })
  if (!reply.status)
    core.toast(reply.message || refusal, reply.redirect)
  return reply.status ?? false
}

/** The data of a reply, or an error reply that closes the page. */
export function dataOr<Payload extends object>(reply: LibraryReply<Payload> | ServerReply, refusal: string): (Payload & { title?: string }) | ServerReply {
  if (isRefused(reply))
    return reply
  const { status, data, message } = reply as LibraryReply<Payload>
  return status !== false && data ? data : { message: message || refusal, type: 'error', redirect: 'back' }
}

/** Undefined after a refusal, which the member has seen. A success without a list means that there are no categories yet. */
export async function fetchCategories(mid: number): Promise<MaterialCategory[] | undefined> {
  const reply = await core.get<LibraryReply<MaterialCategory[]>>('groupmaterial/categorieslist', { mid })
  const { status, data = [] } = isRecord(reply) && !isRefused(reply) ? reply as LibraryReply<MaterialCategory[]> : { status: false }
  if (status !== false)
    return data.map(({ id, name }) => ({ id, name }))
  if (isRecord(reply))
    core.report(reply)
}

declare module '@/platform/events' {
  interface AppEvents {
    /** The categories of a library were saved. */
    CategoryUpdate: void
  }
}
