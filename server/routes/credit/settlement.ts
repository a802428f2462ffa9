import type { Routes } from '../../routing'
import { signedIn, success } from '../../routing'

/** Installations with agents share out what an order earned; this one has none, so nothing is due. */
function nothingDue(call: Parameters<typeof signedIn>[0]) {
  signedIn(call)
  return success('')
}

export const routes: Routes = {
  /** No map service is attached, so everybody is at home in one place. */
  'areacommission/reverseGeocode': () => ({ data: { province: '浙江省', city: '杭州市', district: '西湖区' } }),
  'areacommission/docommission': nothingDue,
  'areacommission/doCredit1Commission': nothingDue,
  'commission/credit1Commission': nothingDue,
  'teamcommission/docommission': nothingDue,
  'teamcommission/doCredit1Commission': nothingDue,
}
