import type { Data } from '../base/database'
import { dateTimeText, DAY, now } from '../base/dates'
import type { Group } from '../data/groups'
import { changeGroup } from '../data/groups'
import type { Member } from '../data/members'
import { allowanceOf, spendAllowance } from '../members/allowances'
import { isVip } from '../members/memberGroups'
import { move } from '../money/ledger'
import { isExposed } from './settings'

/** Prices in flow tickets: a day in the public directory, one move to its top, and a day pinned there. */
export const prices = { exposecredit1: 5, refreshcredit1: 2, topcredit1: 30 }

/** The group's exposure in the directory, as its managers see it. */
export const exposure = (group: Group) => ({
  isExpose: Number(isExposed(group)),
  expose_time: dateTimeText(group.exposed_until),
  refresh_time: dateTimeText(group.refreshed),
  top_time: group.top_time > Date.now() / 1000 ? group.top_time : 0,
})

const pay = (data: Data, uid: number, tickets: number, remark: string) => move(data, { account: 'credit1', from: uid, cents: tickets * 100, remark })

/** The new end in seconds, counted from the present one if that is still ahead. */
const extended = (until: number, days: number) => Math.max(now(), until) + days * DAY

/** Shows the group in the public directory for some more days. Returns the end in seconds. */
export function exposeGroup(data: Data, { uid }: Member, group: Group, days: number): number {
  pay(data, uid, days * prices.exposecredit1, `群组曝光：${group.name}`)
  const exposed_until = extended(group.exposed_until, days)
  changeGroup(data, group, { isExpose: true, exposed_until })
  return exposed_until
}

/** Moves the group up in the directory, free of charge while a VIP member has refreshes left today. Returns the time in seconds. */
export function refreshGroup(data: Data, me: Member, group: Group): number {
  if (isVip(me) && allowanceOf(data, me, 'groups').remaining)
    spendAllowance(data, me, 'groups')
  else
    pay(data, me.uid, prices.refreshcredit1, `刷新群组：${group.name}`)
  const refreshed = now()
  changeGroup(data, group, { refreshed })
  return refreshed
}

/** Pins the group above the others for some more days. Returns the end in seconds. */
export function pinGroup(data: Data, { uid }: Member, group: Group, days: number): number {
  pay(data, uid, days * prices.topcredit1, `群组置顶：${group.name}`)
  const top_time = extended(group.top_time, days)
  changeGroup(data, group, { top_time })
  return top_time
}
