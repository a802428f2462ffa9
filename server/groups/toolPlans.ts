import type { Data } from '../base/database'
import { findGroup } from '../data/groups'
import { createOrder } from '../money/orders'
import { Refusal } from '../routing'

/** For how long a founder can buy the group's material library, points and courses. */
export const toolPlans = [
  { days: 30, cents: 3000, desc: '一个月 ¥30' },
  { days: 365, cents: 28_800, desc: '一年 ¥288' },
]

/** Returns the number of the order that opens the tools once it is paid. */
export function orderTools(data: Data, uid: number, gid: number, planIndex: number): string {
  const group = findGroup(data, gid)
  const plan = toolPlans[planIndex]
  if (!group || group.uid !== uid || !plan)
    throw new Refusal('仅群主可开通')
  return createOrder(data, { uid, kind: 'grouptools', goods: { gid, days: plan.days }, title: `开通群工具：${group.name}`, cents: plan.cents }).tid
}
