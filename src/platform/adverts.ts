import { request } from './http'
import { isOnLocalhost } from './localServer'
import { shell } from './shell'
import { closeSurfaces, openSurface } from './ui'

/** The advert service of the phone, which a native shell brings along. Failures are `AdvertFailed`. */
export interface AdvertService {
  /** gets a video ready */
  load: (unit: string) => Promise<void>
  /** `callback` is what the service tells the server of a video that was watched to the end; `left` ends the video. */
  show: (unit: string, callback: AdvertCallback, left?: AbortSignal) => Promise<VideoEnd>
}

/** How a video was closed, with whatever else the service says of it. */
export interface VideoEnd extends Record<string, unknown> {
  /** The member watched to the end. */
  isEnded: boolean
}

export interface AdvertCallback {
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

/** Unit ids that end in such a code fail with it, to try by hand what a page then does. */
async function loadSimulated(unit: string) {
  if (!isOnLocalhost() || (await request({ url: address })).status !== 200)
    throw unsupported()
  const code = /-50\d\d$/.exec(unit)
  if (code)
    throw new AdvertFailed(Number(code[0]), '广告加载失败')
}

/** The local server plays the advert service. */
const simulated: AdvertService = {
  load: loadSimulated,
  async show(adpid, callback, left) {
    left?.addEventListener('abort', closeSurfaces)
    const isEnded = await openSurface<boolean>(player) ?? false
    left?.removeEventListener('abort', closeSurfaces)
    // What became of the report is between the service and the server.
    if (isEnded)
      await request({ url: address, method: 'POST', data: { adpid, ...callback } }).catch(() => {})
    return { isEnded }
  },
}

const service = () => shell().adverts ?? simulated

/** by advert unit: videos that are ready, or on their way */
const ready = new Map<string, Promise<void>>()

/** Loads the unit's next rewarded video, so that it begins at once. */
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
 * Plays a rewarded video over everything. `callback` is what the service tells the server once it was watched to the
 * end; its `extra` comes back with the end, so that the server knows which video a page speaks of. A page that is left
 * before the video has begun gets to see none.
 */
export async function playVideo(unit: string, callback: AdvertCallback, left?: AbortSignal): Promise<VideoEnd> {
  await prepareVideo(unit)
  if (left?.aborted)
    return { isEnded: false }
  ready.delete(unit)
  return { ...await service().show(unit, callback, left), extra: callback.extra }
}

/** Adverts between other contents are only simulated. */
export const loadFeedAdvert = loadSimulated

/** What to tell about it. */
export function advertFailure(error: unknown): { errCode: number, errMsg: string } {
  return error instanceof AdvertFailed ? { errCode: error.code, errMsg: error.message } : { errCode: -1, errMsg: '未知错误' }
}
