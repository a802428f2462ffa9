/*
 * Holds fixed values for member groups, among them a free group that stands in until the real ones
 * arrive.
 */
import type { VipGroup } from './vip.dto'

/**
 * `paytype` is a position here, so the order matters: 0 is 月, 3 is 周.
 */
export const periods = ['月', '季', '年', '周']

export const SQUARE_LIMIT = 5

/** Shown until the groups are loaded. */
export const placeholder: VipGroup = {
  groupid: 0,
  title: '默认会员组',
  price: 0,
  paytype: 0,
  credit: 0,
  makefriend: 1,
  friends: 0,
  daily: false,
  maxcreate: 0,
  members: 0,
  maxjoin: 0,
  squareLimit: SQUARE_LIMIT,
  hideadvs: 1,
  dailyRefreshLimit: 0,
  dailyMassSendingLimit: 0,
  moreInterestsText: '',
}
