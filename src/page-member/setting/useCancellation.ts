/*
 * Takes the reason, has the member confirm, and posts the request. On success it closes the form,
 * marks the request as pending and signs the member out after a delay.
 */
import { ref, type Ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { confirmSignOut } from '@/utils/signIn/signOut'
import type { AccountRecord } from './setting.dto'
import { signOutSoon } from './signingOut'
import { submit } from './submit'

/** Requests to close the account, which an administrator has to approve. `close` closes the form. */
export function useCancellation(record: Ref<AccountRecord>, close: () => void) {
  const { busy: cancelSubmitting, runExclusive } = useBusy()
  const reason = ref('')

  const submitCancellation = () => runExclusive(async () => {
    const why = reason.value.trim()
    if (!why) {
      core.toast('请填写注销原因')
      return
    }
    // Comes after the check of the reason, so the member isn't asked to confirm a request that
    // can't be sent.
    if (!await confirmSignOut('提交后会退出登录'))
      return
    const reply = await submit('member/cancellation', { reason: why }, '网络链接失败，请重试')
    if (!core.isSuccess(reply)) {
      core.report(reply || { type: 'error', message: '提交失败，请稍后重试' })
      return
    }
    close()
    // Assigning a new object triggers an update even if the ref passed in is shallow.
    record.value = { ...record.value, cancellation_pending: true }
    core.toast(String(reply.message || '注销申请已提交，账号已冻结登录，请等待管理员审核'))
    signOutSoon()
  })

  return { cancelSubmitting, reason, submitCancellation }
}
