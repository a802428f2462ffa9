import type { Routes } from '../routing'
import { findGroup, findGroupMember } from '../data/groups'
import { createOrder } from '../money/orders'
import { Refusal, signedIn, success, whole } from '../routing'

const plans = [
  { days: 30, cents: 3000, desc: '一个月 ¥30' },
  { days: 365, cents: 28_800, desc: '一年 ¥288' },
]

export const routes: Routes = {
  /** Whether a group has material library, points and courses. */
  'groupmaterial/isOpen'(call) {
    const { uid } = signedIn(call)
    const group = findGroup(call.data, whole(call.params.gid))
    if (!group || !findGroupMember(call.data, group.id, uid))
      return { status: 0 }
    return { status: group.tools_until > Date.now() / 1000 ? 1 : group.tools_until ? 2 : 0 }
  },

  'groupmaterial/paylist': () => ({ status: true, data: plans.map(({ desc, cents }) => ({ desc, price: cents / 100 })) }),

  'groupmaterial/open'(call) {
    const { uid } = signedIn(call)
    const group = findGroup(call.data, whole(call.params.gid))
    const plan = plans[whole(call.params.selectedType)]
    if (!group || group.uid !== uid || !plan)
      throw new Refusal('仅群主可开通')
    const { tid } = createOrder(call.data, { uid, kind: 'grouptools', goods: { gid: group.id, days: plan.days }, title: `开通群工具：${group.name}`, cents: plan.cents })
    return success({ message: '即将进入支付...', tid })
  },
}
