import { cacheread, cacheset, viewerKey } from './cache'
import { get } from './calls'
import { sessionStamp } from './credentials'
import { isRecord } from '@/shared/values'

/**
 * A route's reply, asked for once and then kept; nothing when the server refuses.
 * @shaped
 */
export async function cachecloud<T>(route: string, force = false, quiet = false): Promise<T | undefined> {
  const key = viewerKey(`zud_velmora_${route}`)
  const cached = force ? undefined : await cacheread<T>(key)
  if (cached !== undefined)
    return cached

  const askedBy = sessionStamp()
  const reply = await get<T>(route, {}, { quiet })
  if (isRecord(reply) && 'type' in reply) {
    console.error(`更新缓存失败(${route})：`, reply.message)
    return undefined
  }
  // What one member got must not greet the next one.
  if (sessionStamp() === askedBy)
    void cacheset(key, reply)
  return reply
}
