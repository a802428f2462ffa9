/*
 * Turns the teenager mode on and off with a password. `open` checks the form first and `close`
 * asks only for the password; both go through `turn`, which lets one request run at a time and
 * changes `enabled` only after the server has accepted it.
 */
import { onScopeDispose, reactive, ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'

/**
 * Gives a new object each time, so a reset never shares the form's state.
 */
const emptyForm = () => ({ password: '', confirmPassword: '' })

export function useTeenager() {
  const enabled = ref(false)
  const agreed = ref(false)
  const postdata = reactive(emptyForm())
  const closing = ref(false)
  const closePassword = ref('')
  const { busy, runExclusive } = useBusy()
  let isGone = false
  onScopeDispose(() => isGone = true)

  onLoad(async () => {
    const { enable } = await core.get<{ enable?: number }>('member/teenagerStatus')
    // A reply without the field leaves the mode shown as off.
    if (enable !== undefined)
      enabled.value = enable === 1
  })

  /** Why the mode can't be turned on; empty if it can. */
  function validationError(): string {
    if (!postdata.password)
      return '请输入独立密码'
    if (!postdata.confirmPassword)
      return '请输入确认密码'
    if (postdata.password !== postdata.confirmPassword)
      return '两次输入的密码不一致'
    return agreed.value ? '' : '请先阅读并同意《青少年模式功能使用条款》'
  }

  /** Turns the mode on or off. Returns true if the server accepted it and the page is still open. */
  const turn = (enable: 0 | 1, password: string) => runExclusive(async () => {
    const reply = await core.post<ServerReply>('member/teenager', { password, enable })
    if (!core.isSuccess(reply)) {
      core.report(reply)
      return false
    }
    enabled.value = enable === 1
    core.userset = { ...core.userset, teenager: enable }
    // `enabled` and the shared `core.userset` are updated even after the page has closed; only the
    // success message and the reset of the form are held back.
    return !isGone
  })

  async function open() {
    const error = validationError()
    if (error)
      core.toast(error)
    else if (await turn(1, postdata.password))
      core.toast('青少年模式已开启', undefined, 'success')
  }

  function askToClose() {
    // Clears a password that was left from an earlier attempt.
    closePassword.value = ''
    closing.value = true
  }

  async function close() {
    if (!closePassword.value) {
      core.toast('请输入独立密码')
      return
    }
    if (!await turn(0, closePassword.value))
      return
    closing.value = false
    agreed.value = false
    closePassword.value = ''
    // Copies into the same reactive object, since a page bound to `postdata` wouldn't see a
    // replacement.
    Object.assign(postdata, emptyForm())
    core.toast('青少年模式已关闭', undefined, 'success')
  }

  return { enabled, agreed, postdata, closing, closePassword, busy, open, askToClose, close }
}
