import { getCurrentScope, onScopeDispose, readonly, ref, type Ref } from 'vue'
import { closeCapture, openCapture } from './capture'
import { chosen, type ChosenFile } from './media'

export interface Recording extends ChosenFile {
  /** milliseconds */
  duration: number
}

export interface Recorder {
  /**
   * Records until `stop` or the maximum length, and gives the file. Undefined when the recording was cancelled, or
   * stopped before the microphone was open. Rejects with `CaptureFailed` without a microphone.
   */
  record: () => Promise<Recording | undefined>
  stop: () => void
  /** Discards the recording. */
  cancel: () => void
  /** Whether the microphone is open and listening. */
  recording: Readonly<Ref<boolean>>
  /** The volume, from 0 to 1. */
  level: Readonly<Ref<number>>
}

/** Sorted by how many phones can play them. */
const formats = ['audio/mp4', 'audio/webm;codecs=opus', 'audio/ogg;codecs=opus']
const endings: Record<string, string> = { 'audio/mp4': 'm4a', 'audio/webm': 'webm', 'audio/ogg': 'ogg' }

export const canRecord = (): boolean => Boolean(globalThis.MediaRecorder && navigator.mediaDevices)

/** One recording. `end` applies to this one only, even if the microphone or the file arrives late. */
interface Run {
  end?: 'stop' | 'cancel'
  finish?: () => void
}

/** The voice recorder of a page; it stops when the page closes. `longest` is in ms. */
export function useRecorder({ longest = 60_000 }: { longest?: number } = {}): Recorder {
  const recording = ref(false)
  const level = ref(0)
  let current: Run | undefined

  function end(how: 'stop' | 'cancel') {
    if (!current)
      return
    current.end = how
    current.finish?.()
    current = undefined
    recording.value = false
    level.value = 0
  }

  async function record(): Promise<Recording | undefined> {
    end('cancel')
    const run: Run = {}
    current = run
    let stream: MediaStream | undefined
    try {
      stream = await openCapture({ audio: { channelCount: 1, echoCancellation: true, noiseSuppression: true } })
      if (run.end)
        return undefined
      recording.value = true
      const stopMeter = meter(stream, (loudness) => {
        if (current === run)
          level.value = loudness
      })
      const timer = setTimeout(() => current === run && end('stop'), longest)
      try {
        const file = await capture(stream, run)
        return run.end === 'cancel' ? undefined : file
      }
      finally {
        clearTimeout(timer)
        stopMeter()
      }
    }
    finally {
      closeCapture(stream)
      // This also ends the recording when the microphone was unplugged.
      if (current === run)
        end('cancel')
    }
  }

  if (getCurrentScope())
    onScopeDispose(() => end('cancel'))

  return { record, stop: () => end('stop'), cancel: () => end('cancel'), recording: readonly(recording), level: readonly(level) }
}

function capture(stream: MediaStream, run: Run): Promise<Recording | undefined> {
  const recorder = new MediaRecorder(stream, {
    mimeType: formats.find(format => MediaRecorder.isTypeSupported(format)),
    audioBitsPerSecond: 32_000,
  })
  const parts: Blob[] = []
  let started: number | undefined
  let stopped: number | undefined
  return new Promise((resolve, reject) => {
    recorder.onstart = () => { started = performance.now() }
    recorder.ondataavailable = ({ data }) => parts.push(data)
    recorder.onerror = event => reject((event as ErrorEvent).error ?? new Error('The recording broke off'))
    recorder.onstop = () => {
      // Stopped before the first sound.
      if (started === undefined || !parts.some(part => part.size))
        return resolve(undefined)
      const type = recorder.mimeType.split(';')[0] || 'audio/webm'
      const file = new File(parts, `voice.${endings[type] ?? 'webm'}`, { type })
      resolve({ ...chosen(file), duration: Math.max(0, Math.round((stopped ?? performance.now()) - started)) })
    }
    run.finish = () => {
      stopped = performance.now()
      if (recorder.state !== 'inactive')
        recorder.stop()
    }
    recorder.start()
  })
}

function meter(stream: MediaStream, report: (level: number) => void): () => void {
  const audio = new AudioContext()
  const analyser = audio.createAnalyser()
  analyser.fftSize = 512
  audio.createMediaStreamSource(stream).connect(analyser)
  const wave = new Float32Array(analyser.fftSize)
  const timer = setInterval(() => {
    analyser.getFloatTimeDomainData(wave)
    const power = wave.reduce((sum, value) => sum + value * value, 0) / wave.length
    // Speech rarely exceeds a quarter of the full amplitude.
    report(Math.min(1, Math.sqrt(power) * 4))
  }, 100)
  return () => {
    clearInterval(timer)
    audio.close().catch(() => {})
  }
}
