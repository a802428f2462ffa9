import { prefetch } from '@/platform/prefetch'
import { osName } from '@/platform/osName'
import { readEncodedQuery } from '@/platform/pages/address'
import { siteConfig } from '@/siteConfig'
import { routeAddress } from './routeAddress'

/** What the configuration is asked with. `handOver`: a token that the server turns into its member */
export const configurationParams = (handOver = '') => ({ v: siteConfig.version, ...(handOver && { state: handOver }) })

/** What goes with every request. */
export const withDeviceFields = (data: Record<string, unknown>, device: string) => ({ ...data, inajax: 1, deviceplatform: device })

const mark = 'orvane_started'

/** Known at once, long before the phone's storage is open. */
function isFirstStart(): boolean {
  try {
    const isFirst = localStorage.getItem(mark) === null
    localStorage.setItem(mark, '1')
    return isFirst
  }
  catch {
    return false
  }
}

/** A start that will need the server's configuration asks for it while most of the app is still loading. */
export function requestConfigurationEarly(): void {
  const { search, hash } = location
  const handOver = readEncodedQuery(search).state
  // The home page's own address may hand a member over as well; that one is read later.
  if ((isFirstStart() || handOver) && !hash.includes('state='))
    prefetch(routeAddress('appconfig', 'api', 'app'), withDeviceFields(configurationParams(handOver), osName()))
}
