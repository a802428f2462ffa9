import { isRecord } from '@/shared/values'

/** Whether a reply refuses only because the visitor isn't signed in. */
export function isLoginRequiredResponse(reply: unknown): boolean {
  return isRecord(reply) && (reply.redirect === 'login' || (typeof reply.message === 'string' && reply.message.includes('先登录')))
}
