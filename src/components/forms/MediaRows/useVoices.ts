import { onScopeDispose, shallowRef } from 'vue'
import { core } from '@/core'
import { CaptureFailed, type CaptureProblem } from '@/platform/capture'
import { canRecord, type Recording, useRecorder } from '@/platform/recorder'
import type { MediaRow } from './useMediaRows'

interface VoicesOptions<Row> {
  shortest: number
  /** stores a recording, in the given row or a new one */
  keep: (voice: Recording, seconds: number, row?: Row) => void
  /** called when nothing was recorded for an empty row */
  giveUp: (row: Row) => void
}

const problems: Record<CaptureProblem, string> = {
  refused: '无法访问麦克风，请在系统设置中允许录音',
  missing: '当前环境暂不支持录音',
  busy: '无法开始录音',
}

/** Records voice messages for rows, one at a time and for up to a minute. */
export function useVoices<Row extends MediaRow>({ shortest, keep, giveUp }: VoicesOptions<Row>) {
  const recorder = useRecorder({ longest: 60_000 })
  /** the current recording, with its row if it has one */
  const recording = shallowRef<{ row?: Row }>()
  let hasLeft = false
  onScopeDispose(() => hasLeft = true)

  async function record(row?: Row) {
    if (recording.value)
      return
    if (!canRecord()) {
      core.toast(problems.missing)
      return
    }
    const current = recording.value = { row }
    try {
      const voice = await recorder.record()
      if (hasLeft)
        return
      if (voice && voice.duration >= shortest) {
        keep(voice, Math.max(1, Math.round(voice.duration / 1000)), row)
        return
      }
      core.toast('录音时间太短')
    }
    catch (error) {
      if (hasLeft)
        return
      console.warn('Recording failed:', error)
      core.toast(error instanceof CaptureFailed ? problems[error.reason] : '录音失败，请重试')
    }
    finally {
      if (recording.value === current)
        recording.value = undefined
    }
    if (row)
      giveUp(row)
  }

  function stopRecording() {
    recording.value = undefined
    recorder.stop()
  }

  return { recording, record, stopRecording }
}
