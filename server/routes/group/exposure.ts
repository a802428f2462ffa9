import type { Call, Routes } from '../../routing'
import { dateTimeText, now } from '../../base/dates'
import { move } from '../../money/ledger'
import { changeGroup } from '../../data/groups'
import { managedGroup } from '../../groups/access'
import { prices } from '../../groups/exposure'
import { allowanceOf, spendAllowance } from '../../members/allowances'
import { isVip } from '../../members/memberGroups'
import { Refusal, success, whole } from '../../routing'

const DAY = 86_400
const MOST_DAYS = 365

const isConfirmed = ({ paysubmit }: Call['params']) => String(paysubmit) === 'true'

function days({ params }: Call): number {
  const units = whole(params.units)
  if (!isConfirmed(params) || units < 1 || units > MOST_DAYS)
    throw new Refusal('参数错误')
  return units
}

const pay = (call: Call, uid: number, tickets: number, remark: string) => move(call.data, { account: 'credit1', from: uid, cents: tickets * 100, remark })

export const routes: Routes = {
  'group/setexpose'(call) {
    const { group } = managedGroup(call)
    const isExpose = whole(call.params.status) === 1
    if (isExpose && group.exposed_until <= now())
      throw new Refusal('请先购买群组曝光')
    changeGroup(call.data, group, { isExpose })
    return success(isExpose ? '群曝光已开启' : '群曝光已关闭', { isExpose: Number(isExpose) })
  },

  'group/expose'(call) {
    const { me, group } = managedGroup(call)
    const units = days(call)
    pay(call, me.uid, units * prices.exposecredit1, `群组曝光：${group.name}`)
    const exposed_until = Math.max(now(), group.exposed_until) + units * DAY
    changeGroup(call.data, group, { isExpose: true, exposed_until })
    return success(group.ishide ? '购买成功，关闭「隐藏群组」后即在公域展示' : '购买成功', { expose_time: dateTimeText(exposed_until) })
  },

  'group/refresh'(call) {
    const { me, group } = managedGroup(call)
    if (!isConfirmed(call.params))
      throw new Refusal('参数错误')
    if (isVip(me) && allowanceOf(call.data, me, 'groups').remaining)
      spendAllowance(call.data, me, 'groups')
    else
      pay(call, me.uid, prices.refreshcredit1, `刷新群组：${group.name}`)
    const refreshed = now()
    changeGroup(call.data, group, { refreshed })
    return success('刷新成功', { refresh_time: dateTimeText(refreshed) })
  },

  'group/top'(call) {
    const { me, group } = managedGroup(call)
    const units = days(call)
    pay(call, me.uid, units * prices.topcredit1, `群组置顶：${group.name}`)
    const top_time = Math.max(now(), group.top_time) + units * DAY
    changeGroup(call.data, group, { top_time })
    return success('置顶成功', { top_time })
  },
}
