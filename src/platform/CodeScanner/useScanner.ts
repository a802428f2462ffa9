import { onScopeDispose, ref, shallowRef, watch, type Ref } from 'vue'
import { CaptureFailed, closeCapture, openCapture, type CaptureProblem } from '../capture'
import { findCameraCodes, type FoundCode } from '../codeReader'
import { vibrate } from '../device'
import { onHide, onShow } from '../pages'
import { showToast } from '../ui'

/** Between two looks, so that the phone stays cool. */
const PAUSE = 120
/** Codes are found in small frames too, and sooner. */
const LONG_SIDE = 960

export function useScanner(video: Readonly<Ref<HTMLVideoElement | null>>, onCode: (text: string) => void) {
  const state = ref<'opening' | 'looking' | 'choosing' | 'done' | CaptureProblem>('opening')
  /** several codes at once, where they stand on the screen */
  const found = shallowRef<FoundCode[]>([])
  const hasTorch = ref(false)
  const torch = ref(false)
  const canvas = document.createElement('canvas')
  const context = canvas.getContext('2d', { willReadFrequently: true })
  let stream: MediaStream | undefined
  /** Changes with every start and stop; whatever an older one still waits for is void. */
  let turn = 0

  function stop() {
    turn++
    closeCapture(stream)
    stream = undefined
    hasTorch.value = torch.value = false
  }

  /** The camera is off until the next `start`. */
  function rest() {
    stop()
    state.value = 'done'
  }

  async function start() {
    stop()
    const mine = turn
    state.value = 'opening'
    try {
      const opened = await openCapture({ video: { facingMode: 'environment', width: { ideal: 1920 }, height: { ideal: 1080 } } })
      if (mine !== turn || !video.value)
        return closeCapture(opened)
      stream = opened
      video.value.srcObject = opened
      await video.value.play().catch(() => {})
      if (mine !== turn)
        return
      hasTorch.value = 'torch' in (opened.getVideoTracks()[0]?.getCapabilities?.() ?? {})
      state.value = 'looking'
      await look(mine)
    }
    catch (error) {
      if (mine !== turn)
        return
      stop()
      state.value = error instanceof CaptureFailed ? error.reason : 'busy'
      if (!(error instanceof CaptureFailed))
        showToast({ text: '扫码组件加载失败，请重试' })
    }
  }

  async function look(mine: number) {
    while (mine === turn) {
      const frame = takeFrame()
      const codes = frame ? await findCameraCodes(frame) : []
      if (mine !== turn)
        return
      if (codes.length)
        return settle(codes)
      await new Promise(resolve => setTimeout(resolve, PAUSE))
    }
  }

  function takeFrame(): ImageData | undefined {
    const { videoWidth = 0, videoHeight = 0 } = video.value ?? {}
    if (!videoWidth || !video.value || !context)
      return undefined
    const scale = Math.min(1, LONG_SIDE / Math.max(videoWidth, videoHeight))
    canvas.width = Math.round(videoWidth * scale)
    canvas.height = Math.round(videoHeight * scale)
    context.drawImage(video.value, 0, 0, canvas.width, canvas.height)
    return context.getImageData(0, 0, canvas.width, canvas.height)
  }

  function settle(codes: FoundCode[]) {
    vibrate(60)
    const texts = new Set(codes.map(({ text }) => text))
    video.value?.pause()
    stop()
    if (texts.size === 1)
      return choose([...texts][0]!)
    found.value = codes.map(onScreen)
    state.value = 'choosing'
  }

  function choose(text: string) {
    state.value = 'done'
    onCode(text)
  }

  /** The picture covers the element, so its edges are cut off. */
  function onScreen(code: FoundCode): FoundCode {
    const { clientWidth = 1, clientHeight = 1, videoWidth = 1, videoHeight = 1 } = video.value ?? {}
    const zoom = Math.max(clientWidth / videoWidth, clientHeight / videoHeight)
    const place = (part: number, full: number, seen: number) => Math.min(seen - 26, Math.max(26, seen / 2 + (part - 0.5) * full * zoom))
    return { text: code.text, x: place(code.x, videoWidth, clientWidth), y: place(code.y, videoHeight, clientHeight) }
  }

  async function toggleTorch() {
    const wanted = !torch.value
    try {
      await stream?.getVideoTracks()[0]?.applyConstraints({ advanced: [{ torch: wanted } as MediaTrackConstraintSet] })
      torch.value = wanted
    }
    catch {
      showToast({ text: '手电筒打不开' })
    }
  }

  watch(video, element => element && start(), { once: true })
  let isPaused = false
  onHide(() => {
    // Who has told the camera to rest will also wake it.
    isPaused = state.value !== 'done'
    stop()
  })
  onShow(() => {
    if (isPaused)
      start()
    isPaused = false
  })
  onScopeDispose(stop)
  return { state, found, hasTorch, torch, toggleTorch, start, rest, choose }
}
