/*
 * Runs the recorder against a simulated microphone, media recorder and audio context, with a clock
 * that moves only when a test advances it. A test presses, opens or refuses the microphone by
 * hand, lets time pass and then checks what the promise of `record` gives.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { useRecorder, type Recorder } from './recorder'

/** Simulates the phone: the test opens the microphone, and the file arrives a moment after the stop. */
const microphones: { open: () => void, refuse: () => void, track: { stop: ReturnType<typeof vi.fn> } }[] = []

class PhoneRecorder {
  static isTypeSupported = (type: string) => type.startsWith('audio/webm')
  state = 'inactive'
  mimeType = 'audio/webm;codecs=opus'
  onstart?: () => void
  onstop?: () => void
  ondataavailable?: (event: { data: Blob }) => void
  start() {
    this.state = 'recording'
    this.onstart?.()
  }

  stop() {
    this.state = 'inactive'
    // The file is still on its way for 50 ms, so a test has to advance the clock further than that
    // before it awaits a result.
    setTimeout(() => {
      this.ondataavailable?.({ data: new Blob(['sound']) })
      this.onstop?.()
    }, 50)
  }
}

class Silence {
  createAnalyser = () => ({ fftSize: 0, getFloatTimeDomainData: () => {} })
  createMediaStreamSource = () => ({ connect: () => {} })
  close = async () => {}
}

let recorder: Recorder
let page: ReturnType<typeof effectScope>

beforeEach(() => {
  vi.useFakeTimers()
  microphones.length = 0
  vi.stubGlobal('MediaRecorder', PhoneRecorder)
  vi.stubGlobal('AudioContext', Silence)
  vi.stubGlobal('navigator', {
    mediaDevices: {
      // Stays pending until the test calls `open` or `refuse`, which lets a stop come before the
      // microphone opens.
      getUserMedia: () => new Promise((resolve, reject) => {
        const track = { stop: vi.fn() }
        microphones.push({ track, open: () => resolve({ getTracks: () => [track] }), refuse: () => reject(new DOMException('no', 'NotAllowedError')) })
      }),
    },
  })
  // The scope stands in for a component: stopping it is how a test leaves the page.
  page = effectScope()
  recorder = page.run(() => useRecorder({ longest: 5000 }))!
})

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/**
 * Even 0 ms lets waiting promise callbacks run.
 */
const moment = (ms = 0) => vi.advanceTimersByTimeAsync(ms)

/**
 * The pause lets `record` reach `getUserMedia`, which adds the microphone read here. The promise
 * is returned inside an object, since an async function that returned it directly would wait for
 * the recording to end.
 */
async function press() {
  const result = recorder.record()
  await moment()
  return { result, microphone: microphones.at(-1)! }
}

it('gives the file with the type that the phone records', async () => {
  const { result, microphone } = await press()
  microphone.open()
  await moment(1000)
  expect(recorder.recording.value).toBe(true)
  recorder.stop()
  await moment(100)
  const { file, duration } = (await result)!
  // The type has lost the codec that the phone's "audio/webm;codecs=opus" carries.
  expect([file.name, file.type, duration]).toEqual(['voice.webm', 'audio/webm', 1000])
  expect(microphone.track.stop).toHaveBeenCalled()
})

it('records nothing when the microphone opens after the finger has left', async () => {
  const { result, microphone } = await press()
  recorder.stop()
  microphone.open()
  expect(await result).toBeUndefined()
  expect(microphone.track.stop).toHaveBeenCalled()
  expect(recorder.recording.value).toBe(false)
})

it('separates a finished recording from one that starts right after it', async () => {
  const first = await press()
  first.microphone.open()
  await moment(2000)
  recorder.stop()
  // Starts while the first file is still pending, as `press` advances the clock by 0 of the 50 ms.
  const second = await press()
  second.microphone.open()
  await moment(3000)
  expect((await first.result)?.duration).toBe(2000)
  expect(recorder.recording.value).toBe(true)
  recorder.cancel()
  await moment(100)
  expect(await second.result).toBeUndefined()
})

it('ends at the maximum length, and with its page', async () => {
  const long = await press()
  long.microphone.open()
  // Nobody calls `stop`: the limit of 5000 ms ends the recording, and the rest leaves time for the
  // file.
  await moment(6000)
  expect((await long.result)?.duration).toBe(5000)

  const left = await press()
  left.microphone.open()
  await moment(1000)
  page.stop()
  await moment(100)
  expect(await left.result).toBeUndefined()
  expect(left.microphone.track.stop).toHaveBeenCalled()
})

it('rejects when the microphone is refused', async () => {
  const { result, microphone } = await press()
  microphone.refuse()
  await expect(result).rejects.toMatchObject({ reason: 'refused' })
})
