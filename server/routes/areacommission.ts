/*
 * Serves the pages of a member who holds the "area" role, from applying for it to its orders and
 * logs. The work is done by helpers that distributors share, with the role name passed in to
 * choose whose records are meant.
 */
import type { AreaOverview } from '../../src/page-commission/distribution/distribution.dto'
import { applicationFor, applyForRole } from '../commission/applications'
import { areaOverview } from '../commission/area'
import { commissionLogs, commissionOrders } from '../commission/earnedCommissions'
import { roleApplications } from '../data/commissions'
import { hasRole } from '../money/commissions'
import type { Routes } from '../routing'
import { Refusal, signedIn } from '../routing'

export const routes: Routes = {
  areacommission(call): AreaOverview {
    const { uid } = signedIn(call)
    // Only an application with status 1 opens the overview. The row is needed as well as the role,
    // because its profile is handed on to areaOverview.
    const area = call.data.find(roleApplications, { uid, role: 'area', status: 1 })
    if (!area)
      throw new Refusal('您还不是服务中心', { redirect: '' })
    return areaOverview(call, uid, area.profile)
  },

  'areacommission/isAgent': call => ({ status: hasRole(call.data, signedIn(call).uid, 'area') }),
  'areacommission/apply': call => call.method === 'POST' ? applyForRole(call, 'area') : applicationFor(call, 'area', '申请入驻服务中心'),
  'areacommission/sales': call => commissionOrders(call, 'area', '服务中心订单'),
  'areacommission/logs': call => commissionLogs(call, 'area', '服务中心订单'),
}
