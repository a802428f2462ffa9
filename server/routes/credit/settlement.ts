import type { Routes } from '../../routing'
import { signedIn, success } from '../../routing'

/** Commissions are paid together with the order, so there is nothing left to do when the app asks for them. */
function alreadySettled(call: Parameters<typeof signedIn>[0]) {
  signedIn(call)
  return success('')
}

export const routes: Routes = {
  /** Always the same place, since this server has no geocoding service. */
  'areacommission/reverseGeocode': () => ({ data: { province: '浙江省', city: '杭州市', district: '西湖区' } }),
  'areacommission/docommission': alreadySettled,
  'areacommission/doCredit1Commission': alreadySettled,
  'commission/credit1Commission': alreadySettled,
  'teamcommission/docommission': alreadySettled,
  'teamcommission/doCredit1Commission': alreadySettled,
}
