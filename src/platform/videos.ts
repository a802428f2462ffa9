import { emit, on } from './events'
import { chosen, type ChosenFile } from './media'
import { canvasFile } from './pictures'

interface VideoInfo {
  width: number
  height: number
  /** seconds */
  duration: number
  /** an early frame; absent if the browser can't draw the video on a canvas */
  poster?: ChosenFile
}

const EVENT_TIMEOUT = 15_000

function waitForEvent(video: HTMLVideoElement, event: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(reject, EVENT_TIMEOUT, new Error('The video does not load'))
    video.addEventListener(event, () => { clearTimeout(timer); resolve() }, { once: true })
    video.addEventListener('error', () => { clearTimeout(timer); reject(new Error('The video can not be read', { cause: video.error })) }, { once: true })
  })
}

function goTo(video: HTMLVideoElement, seconds: number): Promise<void> {
  const arrived = waitForEvent(video, 'seeked')
  video.currentTime = seconds
  return arrived
}

/** Reads a chosen or recorded video. Rejects when the phone can't play it. */
export async function videoInfo(path: string): Promise<VideoInfo> {
  const video = document.createElement('video')
  video.muted = true
  video.playsInline = true
  video.preload = 'auto'
  try {
    const loaded = waitForEvent(video, 'loadeddata')
    video.src = path
    await loaded
    // Videos recorded by a browser have no duration until they were read to the end.
    if (!Number.isFinite(video.duration))
      await goTo(video, Number.MAX_SAFE_INTEGER)
    const duration = Number.isFinite(video.duration) ? video.duration : video.currentTime
    // The very first frame is often black.
    await goTo(video, Math.min(0.5, duration / 2))
    return { width: video.videoWidth, height: video.videoHeight, duration, poster: await frameOf(video).catch(() => undefined) }
  }
  finally {
    video.removeAttribute('src')
    video.load()
  }
}

const isStream = (address: string) => /\.m3u8(?:[?#]|$)/i.test(address)

/** Loads a video into an element until `signal` aborts. HLS streams need a library in some browsers. */
export async function loadVideo(video: HTMLVideoElement, address: string, signal: AbortSignal): Promise<void> {
  if (!isStream(address) || video.canPlayType('application/vnd.apple.mpegurl')) {
    video.src = address
    return
  }
  const { default: Hls } = await import('hls.js/light')
  if (signal.aborted)
    return
  const stream = new Hls()
  signal.addEventListener('abort', () => stream.destroy())
  stream.on(Hls.Events.ERROR, (_, { fatal }) => fatal && video.dispatchEvent(new Event('error')))
  stream.loadSource(address)
  stream.attachMedia(video)
}

/** ms between two looks at a video that gets no data */
const STALL_INTERVAL = 5000

/**
 * For a video's event "stalled", which tells that no data comes. If the connection is dead, none ever will: once there is
 * nothing left to play, the rest is requested again.
 */
export function reloadStalled({ target }: Event): void {
  const video = target as HTMLVideoElement
  emit('AnswerLate')

  function look() {
    if (!video.isConnected)
      return stop()
    if (video.readyState > HTMLMediaElement.HAVE_CURRENT_DATA)
      return
    const { src, currentTime, paused } = video
    const goOn = () => {
      // The page may have gone on to another video.
      if (video.src === src)
        video.currentTime = currentTime
    }
    // Without any data, an earlier listener still knows where the video has stopped.
    if (video.readyState)
      video.addEventListener('loadedmetadata', goOn, { once: true })
    video.load()
    if (!paused)
      video.play().catch(() => {})
  }

  const timer = setInterval(look, STALL_INTERVAL)
  const stopListening = on('ConnectionsRenewed', look)
  function stop() {
    clearInterval(timer)
    stopListening()
  }
  for (const event of ['progress', 'emptied'])
    video.addEventListener(event, stop, { once: true })
}

/** Whether this phone can play the video at an address. */
export async function isPlayable(address: string): Promise<boolean> {
  const video = document.createElement('video')
  const end = new AbortController()
  video.muted = true
  video.preload = 'metadata'
  try {
    const loaded = waitForEvent(video, 'loadedmetadata')
    await Promise.all([loaded, loadVideo(video, address, end.signal)])
    return true
  }
  catch {
    return false
  }
  finally {
    end.abort()
    video.removeAttribute('src')
    video.load()
  }
}

async function frameOf(video: HTMLVideoElement): Promise<ChosenFile> {
  const canvas = document.createElement('canvas')
  canvas.width = video.videoWidth
  canvas.height = video.videoHeight
  canvas.getContext('2d')?.drawImage(video, 0, 0)
  const file = await canvasFile(canvas)
  return chosen(new File([file], 'poster.jpg', { type: file.type }))
}
