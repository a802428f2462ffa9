/*
 * Sends the scanned `data` to the server and keeps the answer in `result`. The confirmation posts
 * the `data` of that answer as `hash`, not the scanned text. onLoad starts the request only for a
 * signed-in member with a scan that isn't empty.
 */
import { useBusy } from '@/composables/useBusy'
import { useFinish } from '@/composables/useFinish'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import { useRootStore } from '@/store/root'
import type { ScanCodeResult } from './scancode.dto'

export function useScanCode() {
  const { data: result, failed, load } = usePageData(() => core.get<ScanCodeResult>('member/scancode', { data: payload }))
  const { busy, runExclusive } = useBusy()
  const finish = useFinish()
  let payload = ''
  // Stays true after a success, so a later tap can't confirm again. A refusal leaves it false, and
  // the member can retry.
  let confirmed = false

  onLoad(({ data = '' }) => {
    payload = data
    if (!useRootStore().hasLogin)
      core.toast('请先登录', 'login', 'error')
    else if (!data)
      core.toast('扫描失败，请重试', 'back', 'error')
    else
      void load()
  })

  const doCodeLogin = () => runExclusive(async () => {
    if (confirmed)
      return
    const reply = await core.post<ServerReply>('member/scancode', { hash: result.value?.data, confirmlogin: 'true' })
    confirmed = core.isSuccess(reply)
    if (core.isSuccess(reply))
      finish(String(reply.message ?? ''))
    else
      core.report(reply)
  })

  return { result, failed, load, busy, doCodeLogin }
}
