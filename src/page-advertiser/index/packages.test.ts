/*
 * Checks the helpers of the package page that need no page to run: reading and preselecting
 * packages, the confirmation text, the wording of automatic placement and the two amount formats.
 * The fixtures name just the fields that matter to a test, and the first two tests share the same
 * packages.
 */
import { expect, it } from 'vitest'
import { shapeOf } from '@/core/shapes'
import type { AutoPlaceStatus, PackageEntry } from '../advertiser.dto'
import { fixedAmount, trimmedAmount } from '../amounts'
import { autoPlaceTexts, buildPayConfirmContent, noFilters, packageDisableHint, packageLabel, pickFirstSelectablePackage, readPackages } from './packages'

/**
 * The last entry has no id and stands at index 2, which makes it 'pkg2'.
 */
const [open, vip, nameless] = readPackages(shapeOf<PackageEntry[]>().take([{ id: 1, name: '体验', price: 12.5 }, { id: 2, name: '进阶', fans_num: 2000, minimum_purchase_level: 2, minimum_purchase_level_text: 'VIP会员' }, {}]))

it('preselects the first package that the member may buy, or else the first one', () => {
  expect([nameless!.id, nameless!.name, packageLabel(open!)]).toEqual(['pkg2', '--', '体验 (投放预算12.5元)'])
  // `vip` comes first but needs group 2, so group 1 gets '1'. On its own it is still preselected,
  // as the next line shows.
  expect(pickFirstSelectablePackage([vip!, open!], 1)).toBe('1')
  expect(pickFirstSelectablePackage([vip!], 1)).toBe('2')
  expect([packageDisableHint(vip, 1), packageDisableHint(vip, 2), packageDisableHint(undefined, 2)]).toEqual(['当前会员等级不足，暂时不能选择该套餐', '', '套餐数据异常'])
})

it('lists the package and its targeting for the confirmation', () => {
  const filters = { ...noFilters(), crowd_category_name: '不限', gender: 2, birthyear: '20-40', residecity: '绍兴市' }
  // Empty facts such as the province are missing, while an exposure of 0 stays because its text
  // '0' isn't empty.
  expect(buildPayConfirmContent(vip!, filters).split('\n')).toEqual(
    ['套餐：进阶', '好友数量：2,000', '曝光数量：0', '支付金额：0.00', '最低购买等级：VIP会员', '归属人群：不限', '年龄段：20-40', '性别：女', '市：绍兴市'],
  )
})

// Reaching the limit takes precedence over the other hints. In the last row 300 of 200 would be
// 150%, capped at 100, and a balance of 10 can't cover the threshold of 200.
it.each([
  [{ used_times: 3 }, '3 次（不限）', 0, '每累计满 0 流量券自动投放一次'],
  [{ used_times: 10, max_times: 10, threshold: 200 }, '10 / 10 次', 0, '已达投放次数上限，不再自动投放'],
  [{ threshold: 200, progress_current: 300, progress_target: 200, balance: 10 }, '0 次（不限）', 100, '已达标，但流量券余额不足，暂缓投放'],
])('describes the progress of automatic placement: %o', (status, times, percent, hint) => {
  expect(autoPlaceTexts(shapeOf<AutoPlaceStatus>().take(status))).toMatchObject({ times, percent, hint })
})

// A negative amount keeps its sign with fixed decimals but is trimmed to '0'.
it.each([[12.5, '12.50', '12.5'], ['x', '0.00', '0'], [-1, '-1.00', '0'], ['3.10', '3.10', '3.1']])('formats the amount %s', (amount, fixed, trimmed) => {
  expect([fixedAmount(amount), trimmedAmount(amount)]).toEqual([fixed, trimmed])
})
