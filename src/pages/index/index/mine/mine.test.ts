/*
 * Checks the figures and the rows of the tab as plain functions, without mounting a page. Inputs
 * are laid over complete defaults, so a case names just the fields it is about.
 */
import { expect, it } from 'vitest'
import { core } from '@/core'
import { emptyMainData } from '../home/mainData'
import { activityDisplay, fansGrowthBadge, normalizeFollowCounts } from './followCounts'
import { mineRows } from './mineRows'
import { operatorRows, defaultOperatorState } from './operatorState'

it('keeps the previous value of figures that the server has not counted yet', () => {
  // The held figures differ from what the server sends next. A zero for `global_fans_count` and a
  // negative score leave 40 and 0.5 in place, while the text '12' replaces 3 as a number.
  const held = { ...normalizeFollowCounts(), global_fans_count: 40, following_count: 3, behavior_activity_score: 0.5 }
  expect(normalizeFollowCounts({ following_count: '12', global_fans_count: 0, behavior_activity_score: '-1' }, held))
    .toEqual({ ...held, following_count: 12, fans_count: 0 })
})

it.each([
  [2, 0.456, '2.46'],
  [1.005, 2.004, '3.01'],
  [0, 0, '0.00'],
])('shows an activity of %s and %s as %s', (activity_score, behavior_activity_score, shown) => {
  expect(activityDisplay({ ...normalizeFollowCounts(), activity_score, behavior_activity_score })).toBe(shown)
})

it.each([[150, '+99'], [3, '+3'], [0, ''], [-1, '']])('marks %s new fans with "%s"', (fans_growth, badge) => {
  expect(fansGrowthBadge({ ...normalizeFollowCounts(), fans_growth })).toBe(badge)
})

it.each([
  ['no state from the server', {}, ['申请运营师陪跑', '报名运营师培训']],
  ['an operator, while no new members are accepted', { has_active_binding: true, intake_paused: true }, ['我的专属运营师', '报名运营师培训']],
  ['no new members accepted', { intake_paused: true }, ['报名运营师培训']],
  ['a certificate', { apply_status: 2 }, ['申请运营师陪跑', '运营师管理中心']],
  ['no entry', { show_mine_operator_entry: false, apply_status: 2 }, []],
])('offers operators with %s', (_, state, texts) => {
  expect(operatorRows({ ...defaultOperatorState, ...state }).map(({ text }) => text)).toEqual(texts)
})

it('shows only the rows that the site has enabled', () => {
  // Joins text and tag, so an expectation covers both. `fetchedAt` without a subscription yields
  // the tag 未开通.
  const rows = (switchs: object) => mineRows({
    data: { ...emptyMainData(), switchs },
    operator: { ...defaultOperatorState, show_mine_operator_entry: false },
    assistant: { fetchedAt: 1 },
    uploadCode: () => {},
  }).flat().map(({ text, tag }) => tag ? `${text} ${tag}` : text)
  const own = ['相册', '收藏', '下载', '设置']
  expect(rows({})).toEqual(own)
  expect(rows({ credit: 1, botSub: 1, signin: 0 })).toEqual(['Orvane AI 未开通', ...own])
  // An audit hides rows even when their switches are on. The replaced `core.system` stays in place
  // afterwards, so this expectation comes last.
  core.system = { ...core.system, auditmode: { status: true } }
  expect(rows({ botSub: 1, signin: 1, advert: 1 })).toEqual(own)
})
