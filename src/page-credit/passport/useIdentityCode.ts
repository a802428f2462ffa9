/*
 * Requests a verification code and keeps where it went in `sent`. The callback given to
 * `button.send` returns true only once the code is sent, after `show` is set and `onSent` has run.
 */
import { reactive, ref } from 'vue'
import { useCodeButton } from '@/composables/useCodeButton'
import { core } from '@/core'
import { usePage } from '@/platform/pages'
import type { CodeReply } from '@/utils/signIn/verificationCode.dto'

/** A verification code for the member. `onSent` is called once the server has sent it. */
export function useIdentityCode(onSent: () => void) {
  const show = ref(false)
  const sent = reactive({ type: 'email', account: '', code: '' })
  const { isOnTop } = usePage()
  const button = useCodeButton(() => true, '重新获取')

  const request = () => button.send(async () => {
    const reply = await core.post<CodeReply>('member/autosendcode', {}, { mask: true })
    // The member may have left during the request; nothing is shown or reported then.
    if (!isOnTop())
      return false
    if (!core.isSuccess(reply)) {
      core.report(reply, true)
      return false
    }
    // A success without details counts as sent by email to an unnamed account. "none" means that
    // no way of verification exists, so the member is led back.
    const { sendtype = 'email', account = '' } = reply.message ?? {}
    if (sendtype === 'none') {
      leaveWithoutVerification()
      return false
    }
    // The emptied `code` discards what was typed for an earlier one.
    Object.assign(sent, { type: sendtype, account, code: '' })
    show.value = true
    onSent()
    return true
  })

  return { show, sent, button, request }
}

export const leaveWithoutVerification = () => core.toast('暂无可用的验证方式，请联系客服重置密码', 'back')
