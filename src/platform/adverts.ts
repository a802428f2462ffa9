import { request } from './http'
import { isBesideLocalServer } from './localServer'
import { shell } from './shell'
import { openSurface } from './ui'

/** The advert service of the phone, which a native shell brings along. Failures are `AdvertFailed`. */
export interface AdvertService {
  /** gets a video ready */
  load: (unit: string) => Promise<void>
  /** True when the member watched to the end; `callback` is what the service then tells the server. */
  show: (unit: string, callback: AdvertCallback) => Promise<boolean>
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
  if (!isBesideLocalServer() || (await request({ url: address })).status !== 200)
    throw unsupported()
  const code = /-50\d\d$/.exec(unit)
  if (code)
    throw new AdvertFailed(Number(code[0]), '广告加载失败')
}

/** The local server plays the advert service. */
const simulated: AdvertService = {
  load: loadSimulated,
  async show(adpid, callback) {
    await loadSimulated(adpid)
    const watched = await openSurface<boolean>(player) ?? false
    if (watched)
      await request({ url: address, method: 'POST', data: { adpid, ...callback } })
    return watched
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

/** Plays a rewarded video over everything; true when the member watched to the end. `callback` is what the service then tells the server. */
export async function playVideo(unit: string, callback: AdvertCallback): Promise<boolean> {
  await prepareVideo(unit)
  ready.delete(unit)
  return service().show(unit, callback)
}

/** Adverts between other contents are only simulated. */
export const loadFeedAdvert = loadSimulated

/** What to tell about it. */
export function advertFailure(error: unknown): { errCode: number, errMsg: string } {
  return error instanceof AdvertFailed ? { errCode: error.code, errMsg: error.message } : { errCode: -1, errMsg: '未知错误' }
}
