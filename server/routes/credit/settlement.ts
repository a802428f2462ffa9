import type { Routes } from '../../routing'
import { signedIn, success } from '../../routing'

/** What an order has earned is shared out in the step that pays it. */
function alreadySettled(call: Parameters<typeof signedIn>[0]) {
  signedIn(call)
  return success('')
}

export const routes: Routes = {
  /** No map service is attached, so everybody is at home in one place. */
  'areacommission/reverseGeocode': () => ({ data: { province: '浙江省', city: '杭州市', district: '西湖区' } }),
  'areacommission/docommission': alreadySettled,
  'areacommission/doCredit1Commission': alreadySettled,
  'commission/credit1Commission': alreadySettled,
  'teamcommission/docommission': alreadySettled,
  'teamcommission/doCredit1Commission': alreadySettled,
}
