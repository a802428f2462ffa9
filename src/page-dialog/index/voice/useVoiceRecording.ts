import { computed, ref } from 'vue'
import { core } from '@/core'
import { kinds } from '@/shared/chat'
import { CaptureFailed, type CaptureProblem } from '@/platform/capture'
import { onHide } from '@/platform/pages'
import { type Recording, canRecord, useRecorder } from '@/platform/recorder'
import { VOICE_MAX_SEC } from '@/utils/chat/voiceLimits'
import type { Conversation } from '../conversation/useConversation'

const longest = VOICE_MAX_SEC * 1000
const shortest = 1000
/** Pixels that the finger slides up to throw the recording away. */
const cancelDistance = 100

const silentMicrophone = '无法访问麦克风：请在系统/微信中允许录音；开发者工具请在「详情→本地设置」勾选「录音」或使用真机预览'
const problems: Record<CaptureProblem, string> = { refused: silentMicrophone, busy: silentMicrophone, missing: '无法开始录音' }

/** One press of the button; a later one never changes what becomes of it. */
interface Press {
  start: number
  /** how long it was held, in milliseconds */
  length: number
  /** where the finger was at its first movement */
  movedFrom?: number
  cancelled: boolean
  /** the longest length was reached under the finger */
  isFull: boolean
  /** the microphone was listening at the end; it isn't when the phone was still asking for it */
  wasOpen: boolean
}

/** A voice message is recorded while the button is held. */
export function useVoiceRecording({ chat, postmedia, takeQuote, pauseActiveVoice }: Conversation) {
  const recorder = useRecorder({ longest })
  const press = ref<Press>()
  const isAvailable = canRecord()
  const isCancelling = computed(() => !!press.value?.cancelled)

  async function recordStart() {
    if (!isAvailable || press.value)
      return
    pauseActiveVoice()
    chat.authorizeText = '需要录制语音发送给对方，请选择允许使用麦克风'
    press.value = { start: Date.now(), length: longest, cancelled: false, isFull: false, wasOpen: false }
    const here = press.value
    try {
      const recording = await recorder.record()
      here.isFull = !!recording && press.value === here
      if (recording && !here.cancelled)
        send(recording, here.length)
      else if (here.wasOpen && !here.cancelled)
        core.toast('未获取到录音文件')
    }
    catch (error) {
      console.warn('Nothing was recorded:', error)
      core.toast(error instanceof CaptureFailed ? problems[error.reason] : '录音失败')
      here.cancelled = true
    }
  }

  function recordCancel(y: number) {
    const here = press.value
    if (!here)
      return
    here.movedFrom ??= y
    if (here.movedFrom - y > cancelDistance)
      here.cancelled = true
  }

  function recordStop() {
    const here = press.value
    press.value = undefined
    if (!here)
      return
    if (here.isFull) {
      if (!here.cancelled)
        core.toast(`已达最长录音时长（${VOICE_MAX_SEC}秒），已自动发送`)
      return
    }
    here.length = Math.min(longest, Date.now() - here.start)
    const isShort = here.length < shortest
    if (isShort && !here.cancelled)
      core.toast('录音时间太短')
    here.cancelled ||= isShort
    here.wasOpen = recorder.recording.value
    if (here.cancelled)
      recorder.cancel()
    else
      recorder.stop()
  }

  function send({ file, path }: Recording, yuyintime: number) {
    void postmedia([{
      highmode: kinds.voice,
      yuyintime,
      file,
      preview: path,
      medium: { type: 'audio' },
      ...takeQuote(),
    }])
  }

  onHide(() => {
    press.value = undefined
    recorder.cancel()
  })

  return { isAvailable, isPressed: computed(() => !!press.value), isCancelling, recording: recorder.recording, level: recorder.level, recordStart, recordCancel, recordStop }
}
