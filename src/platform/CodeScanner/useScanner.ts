import { onScopeDispose, ref, shallowRef, watch, type Ref } from 'vue'
import { CaptureFailed, closeCapture, openCapture, type CaptureProblem } from '../capture'
import { findCameraCodes, type FoundCode } from '../codeReader'
import { vibrate } from '../device'
import { onHide, onShow } from '../pages'
import { showToast } from '../ui'

/** ms between two frames, so that the phone stays cool */
const SCAN_PAUSE = 120
/** px of the longer side of a frame: small frames are decoded faster */
const MAX_SIDE = 960

export function useScanner(video: Readonly<Ref<HTMLVideoElement | null>>, onCode: (text: string) => void) {
  const state = ref<'opening' | 'looking' | 'choosing' | 'done' | CaptureProblem>('opening')
  /** when a frame has several codes: the codes with their positions on the screen */
  const found = shallowRef<FoundCode[]>([])
  const hasTorch = ref(false)
  const torch = ref(false)
  const canvas = document.createElement('canvas')
  const context = canvas.getContext('2d', { willReadFrequently: true })
  let stream: MediaStream | undefined
  /** Changes with every start and stop, so that pending steps of an earlier run are ignored. */
  let run = 0

  function stop() {
    run++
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
    const currentRun = run
    state.value = 'opening'
    try {
      const opened = await openCapture({ video: { facingMode: 'environment', width: { ideal: 1920 }, height: { ideal: 1080 } } })
      if (currentRun !== run || !video.value)
        return closeCapture(opened)
      stream = opened
      video.value.srcObject = opened
      await video.value.play().catch(() => {})
      if (currentRun !== run)
        return
      hasTorch.value = 'torch' in (opened.getVideoTracks()[0]?.getCapabilities?.() ?? {})
      state.value = 'looking'
      await look(currentRun)
    }
    catch (error) {
      if (currentRun !== run)
        return
      stop()
      state.value = error instanceof CaptureFailed ? error.reason : 'busy'
      if (!(error instanceof CaptureFailed))
        showToast({ text: '扫码组件加载失败，请重试' })
    }
  }

  async function look(currentRun: number) {
    while (currentRun === run) {
      const frame = takeFrame()
      const codes = frame ? await findCameraCodes(frame) : []
      if (currentRun !== run)
        return
      if (codes.length)
        return settle(codes)
      await new Promise(resolve => setTimeout(resolve, SCAN_PAUSE))
    }
  }

  function takeFrame(): ImageData | undefined {
    const { videoWidth = 0, videoHeight = 0 } = video.value ?? {}
    if (!videoWidth || !video.value || !context)
      return undefined
    const scale = Math.min(1, MAX_SIDE / Math.max(videoWidth, videoHeight))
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

  /** Converts a position in the frame to one on the screen. The video covers the element, so its edges are cut off. */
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
    // A caller who has stopped the camera with `rest` will also start it again.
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
