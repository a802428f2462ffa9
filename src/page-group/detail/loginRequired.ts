import { isRecord } from '@/shared/values'

/** Whether a refusal only wants the visitor to sign in. */
export function isLoginRequiredResponse(reply: unknown): boolean {
  return isRecord(reply) && (reply.redirect === 'login' || (typeof reply.message === 'string' && reply.message.includes('先登录')))
}
