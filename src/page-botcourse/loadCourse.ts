import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { isBotError, messagePayloadOf } from '@/utils/assistantReply'
import type { BotCourseDetail } from './botcourse.dto'

/**
 * An existing course, or the server's message. An answer without any part of a course gives undefined: opened as an
 * empty course, it would be saved over the real one.
 */
export async function loadCourse(id: number, options?: { quiet: boolean }): Promise<Partial<BotCourseDetail> | ServerReply | undefined> {
  const reply = await core.get<ServerReply | null>('member.botcourse.detail', { id }, options)
  const course = isBotError(reply) ? {} : messagePayloadOf<BotCourseDetail>(reply)
  if ([course.title, course.items, course.schedule].some(part => part !== undefined))
    return course
  return core.isServerReply(reply) ? reply : undefined
}
