import { chosen, type ChosenFile } from './media'
import { canvasFile } from './pictures'

export interface VideoInfo {
  width: number
  height: number
  /** seconds */
  duration: number
  /** an early frame; absent where the browser plays the video but lets nobody draw it */
  poster?: ChosenFile
}

const PATIENCE = 15_000

function happened(video: HTMLVideoElement, event: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(reject, PATIENCE, new Error('The video does not load'))
    video.addEventListener(event, () => { clearTimeout(timer); resolve() }, { once: true })
    video.addEventListener('error', () => { clearTimeout(timer); reject(new Error('The video can not be read', { cause: video.error })) }, { once: true })
  })
}

function goTo(video: HTMLVideoElement, seconds: number): Promise<void> {
  const there = happened(video, 'seeked')
  video.currentTime = seconds
  return there
}

/** Of a chosen or recorded video. Rejects when the phone can't play it. */
export async function videoInfo(path: string): Promise<VideoInfo> {
  const video = document.createElement('video')
  video.muted = true
  video.playsInline = true
  video.preload = 'auto'
  try {
    const loaded = happened(video, 'loadeddata')
    video.src = path
    await loaded
    // What a browser recorded names no length until its end has been seen.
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

/** Gives an element what it is to play until `signal` ends that. Some browsers play a stream only with help. */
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

/** Whether this phone can play what an address leads to, wherever that is. */
export async function isPlayable(address: string): Promise<boolean> {
  const video = document.createElement('video')
  const end = new AbortController()
  video.muted = true
  video.preload = 'metadata'
  try {
    const loaded = happened(video, 'loadedmetadata')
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
