import { isBesideLocalServer } from './localServer'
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

interface Shell {
  adverts?: AdvertService
}

const player = () => import('./SimulatedAdvert.vue')

/** Unit ids that end in such a code fail with it, to try by hand what a page then does. */
function tryUnit(unit: string) {
  const code = /-50\d\d$/.exec(unit)
  if (code)
    throw new AdvertFailed(Number(code[0]), '广告加载失败')
}

const simulated: AdvertService = {
  load: async unit => tryUnit(unit),
  show: async () => await openSurface<boolean>(player) ?? false,
}

function service(): AdvertService {
  const { orvaneShell: shell } = window as { orvaneShell?: Shell }
  if (shell?.adverts)
    return shell.adverts
  if (isBesideLocalServer())
    return simulated
  throw unsupported()
}

export const loadAdvert: AdvertService['load'] = async unit => service().load(unit)
export const showAdvert: AdvertService['show'] = async (unit, callback) => service().show(unit, callback)

/** Adverts between other contents are only simulated. */
export async function loadFeedAdvert(unit: string): Promise<void> {
  if (!isBesideLocalServer())
    throw unsupported()
  tryUnit(unit)
}

/** As the elements report it. */
export function advertFailure(error: unknown): { errCode: number, errMsg: string } {
  return error instanceof AdvertFailed ? { errCode: error.code, errMsg: error.message } : { errCode: -1, errMsg: String(error) }
}
