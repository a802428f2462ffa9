import { computed, ref } from 'vue'
import { core } from '@/core'
import { CaptureFailed, type CaptureProblem } from '@/platform/capture'
import { onHide } from '@/platform/pages'
import { type Recording, canRecord, useRecorder } from '@/platform/recorder'
import { kinds } from '@/shared/chat'
import { VOICE_MAX_SEC } from '@/utils/chat/voiceLimits'
import type { Conversation } from '../conversation/useConversation'

/* Both in milliseconds. */
const MAX_LENGTH = VOICE_MAX_SEC * 1000
const MIN_LENGTH = 1000
/** Sliding the finger up by so many pixels cancels the recording. */
const CANCEL_DISTANCE = 100

const silentMicrophone = '无法访问麦克风：请在系统/微信中允许录音；开发者工具请在「详情→本地设置」勾选「录音」或使用真机预览'
const problems: Record<CaptureProblem, string> = { refused: silentMicrophone, busy: silentMicrophone, missing: '无法开始录音' }

/** One press of the button, with its own state, because the next press may start before its recording has ended. */
interface Press {
  start: number
  /** milliseconds */
  length: number
  /** vertical position of the finger at its first movement */
  movedFrom?: number
  cancelled: boolean
  /** the recording has reached the maximum length */
  isFull: boolean
  /** the microphone was on at the end; false when the phone was still asking for the permission */
  wasRecording: boolean
}

/** Records a voice message while the button is pressed. */
export function useVoiceRecording({ chat, postmedia, takeQuote, pauseActiveVoice }: Conversation) {
  const recorder = useRecorder({ longest: MAX_LENGTH })
  const press = ref<Press>()
  const isAvailable = canRecord()
  const isCancelling = computed(() => !!press.value?.cancelled)

  async function recordStart() {
    if (!isAvailable || press.value)
      return
    pauseActiveVoice()
    chat.authorizeText = '需要录制语音发送给对方，请选择允许使用麦克风'
    press.value = { start: Date.now(), length: MAX_LENGTH, cancelled: false, isFull: false, wasRecording: false }
    const current = press.value
    try {
      const recording = await recorder.record()
      current.isFull = !!recording && press.value === current
      if (recording && !current.cancelled)
        send(recording, current.length)
      else if (current.wasRecording && !current.cancelled)
        core.toast('未获取到录音文件')
    }
    catch (error) {
      console.warn('Recording a voice message failed:', error)
      core.toast(error instanceof CaptureFailed ? problems[error.reason] : '录音失败')
      current.cancelled = true
    }
  }

  function recordCancel(y: number) {
    const current = press.value
    if (!current)
      return
    current.movedFrom ??= y
    if (current.movedFrom - y > CANCEL_DISTANCE)
      current.cancelled = true
  }

  function recordStop() {
    const current = press.value
    press.value = undefined
    if (!current)
      return
    if (current.isFull) {
      if (!current.cancelled)
        core.toast(`已达最长录音时长（${VOICE_MAX_SEC}秒），已自动发送`)
      return
    }
    current.length = Math.min(MAX_LENGTH, Date.now() - current.start)
    const isShort = current.length < MIN_LENGTH
    if (isShort && !current.cancelled)
      core.toast('录音时间太短')
    current.cancelled ||= isShort
    current.wasRecording = recorder.recording.value
    if (current.cancelled)
      recorder.cancel()
    else
      recorder.stop()
  }

  function send({ file, path }: Recording, yuyintime: number) {
    postmedia({ highmode: kinds.voice, yuyintime, files: { file, address: path }, medium: { type: 'audio' }, ...takeQuote() })
  }

  onHide(() => {
    press.value = undefined
    recorder.cancel()
  })

  return { isAvailable, isPressed: computed(() => !!press.value), isCancelling, recording: recorder.recording, level: recorder.level, recordStart, recordCancel, recordStop }
}
