import { ref, shallowRef } from 'vue'
import { core } from '@/core'
import { onLoad, usePage } from '@/platform/pages'
import { useRootStore } from '@/store/root'

/** The reply of "member/scancode". */
export interface ScanCodeResult {
  title: string
  /** "codelogin": a sign-in on a computer that waits for the member's word */
  mode: string
  /** what a confirmation sends back */
  data: string
}

export function useScanCode() {
  const result = shallowRef<ScanCodeResult>({ title: '扫码结果', mode: '', data: '' })
  const failed = ref(false)
  const busy = ref(false)
  const { setTitle } = usePage()
  let payload = ''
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

  async function load() {
    failed.value = false
    try {
      const reply = await core.get<ScanCodeResult>('member/scancode', { data: payload })
      if (core.isServerReply(reply)) {
        core.report(reply, true)
        return
      }
      result.value = reply
      setTitle(reply.title)
    }
    catch {
      failed.value = true
    }
  }

  async function doCodeLogin() {
    if (confirmed)
      return
    busy.value = true
    try {
      const reply = await core.post('member/scancode', { hash: result.value.data, confirmlogin: 'true' })
      confirmed = core.isSuccess(reply)
      if (core.isSuccess(reply))
        core.toast(String(reply.message ?? ''), 'back', 'success')
      else
        core.report(reply)
    }
    finally {
      busy.value = false
    }
  }

  return { result, failed, load, busy, doCodeLogin }
}
