import { osName } from '@/platform/osName'
import { readEncodedQuery } from '@/platform/pages/address'
import { prefetch } from '@/platform/prefetch'
import { siteConfig } from '@/siteConfig'
import { routeAddress } from './routeAddress'

/** The parameters of "appconfig". `handOver` is a one-time token that signs its member in. */
export const configurationParams = (handOver = '') => ({ v: siteConfig.version, ...(handOver && { state: handOver }) })

/** Adds the fields that every request carries. */
export const withDeviceFields = (data: Record<string, unknown>, device: string) => ({ ...data, inajax: 1, deviceplatform: device })

const STARTED_KEY = 'orvane_started'

/** Uses localStorage, which is available before the app's own storage is open. */
function isFirstStart(): boolean {
  try {
    const isFirst = localStorage.getItem(STARTED_KEY) === null
    localStorage.setItem(STARTED_KEY, '1')
    return isFirst
  }
  catch {
    return false
  }
}

/** Requests the configuration while the app is still loading, if this start needs it from the server. */
export function requestConfigurationEarly(): void {
  const { search, hash } = location
  const handOver = readEncodedQuery(search).state
  // A hand-over token in the home page's own address is read later.
  if ((isFirstStart() || handOver) && !hash.includes('state='))
    prefetch(routeAddress('appconfig', 'api', 'app'), withDeviceFields(configurationParams(handOver), osName()))
}
