import { request } from './http'
import { isBesideLocalServer } from './localServer'
import { shell } from './shell'
import { openSurface } from './ui'

/** The advert service of the phone, which a native shell brings along. Failures are `AdvertFailed`. */
export interface AdvertService {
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

export const loadAdvert: AdvertService['load'] = unit => service().load(unit)
export const showAdvert: AdvertService['show'] = (unit, callback) => service().show(unit, callback)

/** Adverts between other contents are only simulated. */
export const loadFeedAdvert = loadSimulated

/** As the elements report it. */
export function advertFailure(error: unknown): { errCode: number, errMsg: string } {
  return error instanceof AdvertFailed ? { errCode: error.code, errMsg: error.message } : { errCode: -1, errMsg: String(error) }
}
