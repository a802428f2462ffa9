import { dateTimeText } from '../base/dates'
import type { Group } from '../data/groups'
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
