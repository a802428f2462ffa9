import { shallowRef, watch } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import type { SignInState } from '../signInState'

export type FieldName = 'isagree' | 'invitacode' | 'verifycode' | 'password' | 'nickname' | 'username'

/**
 * Finds the field that an error message is about. The first match counts, because a message about a code may also
 * mention the mobile number.
 */
const subjects: [RegExp, FieldName][] = [
  [/协议/, 'isagree'],
  [/邀请码/, 'invitacode'],
  [/验证码/, 'verifycode'],
  [/密码/, 'password'],
  [/昵称/, 'nickname'],
  [/用户名|手机号|邮箱|账号/, 'username'],
]

/** Shows an error at the field that it is about, where it remains after the toast has disappeared. */
export function useFieldError(state: SignInState) {
  const fieldError = shallowRef<{ text: string, field?: FieldName }>({ text: '' })

  function showFieldError(text: string) {
    fieldError.value = { text, field: subjects.find(([words]) => words.test(text))?.[1] }
  }

  function refuse(reply: ServerReply) {
    core.report(reply)
    showFieldError(String(reply.message ?? ''))
  }

  watch([() => ({ ...state.postdata }), () => state.action], () => showFieldError(''))

  return { fieldError, showFieldError, refuse }
}
