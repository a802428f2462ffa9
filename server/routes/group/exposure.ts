/*
 * Handles the ways a manager promotes a group: buying exposure days, switching the exposure on or
 * off, refreshing and pinning. Each handler passes managedGroup first, so a caller without access
 * is refused before the other parameters are looked at. Buying and pinning take a number of days
 * through readDays; these two and refreshing also need the paysubmit confirmation.
 */
import { dateTimeText, now } from '../../base/dates'
import { changeGroup } from '../../data/groups'
import { managedGroup } from '../../groups/access'
import { exposeGroup, pinGroup, refreshGroup } from '../../groups/exposure'
import type { Call, Routes } from '../../routing'
import { Refusal, success, whole } from '../../routing'

const MAX_DAYS = 365

/**
 * String() lets both the boolean true and the text 'true' count as confirmation.
 */
const isConfirmed = ({ paysubmit }: Call['params']) => String(paysubmit) === 'true'

function readDays({ params }: Call): number {
  const units = whole(params.units)
  // Accepts 1 to 365 days; 0 and 366 are refused.
  if (!isConfirmed(params) || units < 1 || units > MAX_DAYS)
    throw new Refusal('参数错误')
  return units
}

export const routes: Routes = {
  'group/setexpose'(call) {
    const { group } = managedGroup(call)
    const isExpose = whole(call.params.status) === 1
    // Only switching on needs paid time left; switching off works after it has run out too.
    if (isExpose && group.exposed_until <= now())
      throw new Refusal('请先购买群组曝光')
    changeGroup(call.data, group, { isExpose })
    return success(isExpose ? '群曝光已开启' : '群曝光已关闭', { isExpose: Number(isExpose) })
  },

  'group/expose'(call) {
    const { me, group } = managedGroup(call)
    const exposed_until = exposeGroup(call.data, me, group, readDays(call))
    return success(group.ishide ? '购买成功，关闭「隐藏群组」后即在公域展示' : '购买成功', { expose_time: dateTimeText(exposed_until) })
  },

  'group/refresh'(call) {
    const { me, group } = managedGroup(call)
    if (!isConfirmed(call.params))
      throw new Refusal('参数错误')
    return success('刷新成功', { refresh_time: dateTimeText(refreshGroup(call.data, me, group)) })
  },

  'group/top'(call) {
    const { me, group } = managedGroup(call)
    return success('置顶成功', { top_time: pinGroup(call.data, me, group, readDays(call)) })
  },
}
