/**
 * Routes, events, fields and parameters that only this server knows. The app also works without them on other
 * installations. The dialect "strict" leaves them out. A field that only some routes have in addition is named with the
 * route and its path in the reply; lists don't count in the path.
 */
export const extensions: Record<'routes' | 'events' | 'fields' | 'params', string[]> = {
  routes: [],
  events: ['follow'],
  fields: [
    'iceServers',
    'invited_uids',
    'quotemid',
    'advertiser/dividendRecords: list.id',
    'advertiser/exposureOrders: list.id',
    'advertiser/logs: logs.id',
    'areacommission/logs: logs.id',
    'commission/creditlogs: logs.id',
    'commission/logs: logs.id',
    'commission/withdrawlogs: logs.id',
    'credit/cashlogs: logs.id',
    'credit/commission: setting.notice',
    'credit/commission: setting.perFee',
    'credit/credit1CommissionList: data.id',
    'credit/record: logs.id',
    'group/memberpointslog: list.id',
    'group/members: newapplys.id',
    'group/sign: points',
    'rewardad/getDetailList: data.list.id',
    'search: totals',
    'teamcommission/logs: logs.id',
  ],
  params: ['requestid'],
}
