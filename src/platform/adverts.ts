import { request } from './http'
import { isOnLocalhost } from './localServer'
import { shell } from './shell'
import { closeSurfaces, openSurface } from './ui'

/** The phone's advert service, provided by a native shell. Its failures are `AdvertFailed`. */
export interface AdvertService {
  /** preloads a video */
  load: (unit: string) => Promise<void>
  /**
   * Plays a video. `callback` is what the service reports to the server after it was watched to the end; `signal` aborts
   * the video.
   */
  show: (unit: string, callback: AdvertCallback, signal?: AbortSignal) => Promise<VideoEnd>
}

/** How a video was closed, with any other fields of the service. */
export interface VideoEnd extends Record<string, unknown> {
  /** The member watched to the end. */
  isEnded: boolean
}

interface AdvertCallback {
  userId: string
  extra: string
}

export class AdvertFailed extends Error {
  readonly code: number

  constructor(code: number, message: string) {
    super(message)
    this.name = 'AdvertFailed'
    this.code = code
  }
}

const unsupported = () => new AdvertFailed(-1, '当前环境不支持广告')

const address = '/development/adverts'
const player = () => import('./SimulatedAdvert.vue')

/** Unit ids that end in an error code such as "-5005" fail with it, for manual tests. */
async function loadSimulated(unit: string) {
  if (!isOnLocalhost() || (await request({ url: address })).status !== 200)
    throw unsupported()
  const code = /-50\d\d$/.exec(unit)
  if (code)
    throw new AdvertFailed(Number(code[0]), '广告加载失败')
}

/** The local server stands in for the advert service. */
const simulated: AdvertService = {
  load: loadSimulated,
  async show(adpid, callback, signal) {
    signal?.addEventListener('abort', closeSurfaces)
    const isEnded = await openSurface<boolean>(player) ?? false
    signal?.removeEventListener('abort', closeSurfaces)
    // The app never learns whether the service's report has reached the server.
    if (isEnded)
      await request({ url: address, method: 'POST', data: { adpid, ...callback } }).catch(() => {})
    return { isEnded }
  },
}

const service = () => shell().adverts ?? simulated

/** preloaded videos by advert unit, ready or still loading */
const ready = new Map<string, Promise<void>>()

/** Preloads the unit's next rewarded video, so that it starts at once. */
export function prepareVideo(unit: string): Promise<void> {
  const known = ready.get(unit)
  if (known)
    return known
  const loading = (async () => service().load(unit))()
  ready.set(unit, loading)
  loading.catch(() => ready.delete(unit))
  return loading
}

/**
 * Plays a rewarded video above everything else. The service reports `callback` to the server when the video was watched
 * to the end. Its `extra` is also returned, so that the page's request can name the same video. Nothing plays when the
 * page was left before the video has started.
 */
export async function playVideo(unit: string, callback: AdvertCallback, signal?: AbortSignal): Promise<VideoEnd> {
  await prepareVideo(unit)
  if (signal?.aborted)
    return { isEnded: false }
  ready.delete(unit)
  return { ...await service().show(unit, callback, signal), extra: callback.extra }
}

/** Feed adverts exist only as a simulation. */
export const loadFeedAdvert = loadSimulated

/** The code and message of a failure, to show to the member. */
export function advertFailure(error: unknown): { errCode: number, errMsg: string } {
  return error instanceof AdvertFailed ? { errCode: error.code, errMsg: error.message } : { errCode: -1, errMsg: '未知错误' }
}
