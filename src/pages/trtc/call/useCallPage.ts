import { computed, ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { onBackPress, onLoad, onShow, onUnload, usePage } from '@/platform/pages'
import { qamsocket } from '@/qamsocket'
import { toInteger } from '@/shared/values'
import type { CallMode } from '@/utils/calls/session'
import { callManager } from './callManager'

/** The common part of both call pages: starts a call or shows the running one, and closes the page when the call ends. */
export function useCallPage(mode: CallMode) {
  const { isOnTop } = usePage()
  const { state } = callManager
  const loaded = computed(() => state.active && state.roomid > 0)
  /** the call has ended or was never started */
  const over = ref(false)
  const { busy, runExclusive } = useBusy()
  /** the call was minimised and is shown again */
  const resumed = ref(false)

  const isCaller = computed(() => state.frompage === 'call')
  const hint = computed(() => {
    if (over.value || !state.roomid)
      return state.connected ? state.duratext : ''
    if (state.broken)
      return '网络不佳，正在重新连接…'
    if (state.connected)
      return state.duratext
    if (state.joined)
      return '正在连接…'
    return isCaller.value ? '正在等待对方接受邀请' : `对方邀请您进行${mode === 'video' ? '视频' : '语音'}通话`
  })

  onLoad(({ cid, fp, type }) => {
    qamsocket.stopIncomingRing()
    const chatid = toInteger(cid)
    if (!chatid)
      return close('无效的会话')
    if (type && type !== 'normal')
      return close('暂不支持多人通话')
    resumed.value = state.active && state.chatid === chatid && state.mode === mode
    if (resumed.value)
      callManager.restore()
    else
      void callManager.start({ mode, chatid, fp: fp || 'call' })
    callManager.onEnd(close)
  })

  let endedWhileCovered = false

  /** Closes the page once. It stays open for the duration of the message, unless a video has just ended. */
  function close(text: string) {
    over.value = true
    endedWhileCovered = !isOnTop()
    const showsMessage = text && !endedWhileCovered && !(mode === 'video' && state.connected)
    if (text)
      core.toast(text, showsMessage ? 'back' : undefined)
    if (!showsMessage && !endedWhileCovered)
      core.back()
  }
  onShow(() => endedWhileCovered && void core.back())

  onBackPress(() => {
    if (loaded.value && !over.value)
      callManager.minimize()
    return false
  })

  onUnload(() => {
    if (!over.value && !state.minimized)
      callManager.end()
  })

  function hangUp() {
    callManager.end(state.connected ? '通话结束' : '')
  }

  const answer = () => runExclusive(callManager.answer)

  return { state, loaded, over, busy, resumed, isCaller, hint, hangUp, answer }
}
