import { cacheread, cacheset, viewerKey } from './cache'
import { get } from './requests'
import { sessionStamp } from './credentials'
import { isRecord } from '@/shared/values'

/**
 * A route's reply, asked for once and then kept; nothing when the server refuses. `force` asks again, and gives the kept
 * reply only when the server can't be reached.
 * @shaped
 */
export async function cachecloud<T>(route: string, force = false, quiet = false): Promise<T | undefined> {
  const key = viewerKey(`zud_velmora_${route}`)
  const cached = await cacheread<T>(key)
  if (cached !== undefined && !force)
    return cached

  const askedBy = sessionStamp()
  let reply: T
  try {
    reply = await get<T>(route, {}, { quiet })
  }
  catch (error) {
    if (cached === undefined || sessionStamp() !== askedBy)
      throw error
    return cached
  }
  if (isRecord(reply) && 'type' in reply) {
    console.error(`更新缓存失败(${route})：`, reply.message)
    return undefined
  }
  // A reply to one member must not be cached for the next one.
  if (sessionStamp() === askedBy)
    void cacheset(key, reply)
  return reply
}
