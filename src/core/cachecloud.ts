import { isRecord } from '@/shared/values'
import { cacheread, cacheset, viewerKey } from './cache'
import { sessionStamp } from './credentials'
import { get } from './requests'

/**
 * A route's reply, requested once and then cached; undefined when the server refuses. With `force` it is requested again,
 * and the cached reply is only used if the server can't be reached.
 * @shaped
 */
export async function cachecloud<T>(route: string, force = false, quiet = false): Promise<T | undefined> {
  const key = viewerKey(`zud_velmora_${route}`)
  const cached = await cacheread<T>(key)
  if (cached !== undefined && !force)
    return cached

  const session = sessionStamp()
  let reply: T
  try {
    reply = await get<T>(route, {}, { quiet })
  }
  catch (error) {
    if (cached === undefined || sessionStamp() !== session)
      throw error
    return cached
  }
  if (isRecord(reply) && 'type' in reply) {
    console.error(`更新缓存失败(${route})：`, reply.message)
    return undefined
  }
  // A reply to one member must not be cached for the next one.
  if (sessionStamp() === session)
    void cacheset(key, reply)
  return reply
}
