/*
 * Turns a group's figures into the rows that list its rights, in a fixed order. Zero has two
 * meanings: for friends and members it is no limit, while for groups to create or join and for
 * posts it makes the right missing.
 */
import type { VipGroup } from './vip.dto'

interface Right {
  text: string
  icon: string
  /** The group lacks this right. */
  isMissing?: boolean
  /** text at the row's end */
  note?: string
}

const missing = (text: string): Right => ({ text, icon: 'i-ri-close-circle-line', isMissing: true })

/**
 * With `inGroups` or `inSquare` false, the rows are left out altogether instead of being shown as
 * missing.
 */
export function rightsOf(group: VipGroup, { inGroups, inSquare }: { inGroups: boolean, inSquare: boolean }): Right[] {
  // An absent `makefriend` allows friends, but an absent `squareLimit` counts as missing, so
  // callers have to fill it in.
  const { makefriend, friends, daily, maxcreate, members, maxjoin, squareLimit, hideadvs } = group
  return [
    makefriend !== 0
      ? { text: `${daily ? '每天' : ''}可添加${friends || '无限'}个好友`, icon: 'i-ri-user-add-line' }
      : missing('不可添加好友'),
    ...inGroups
      ? [
          maxcreate
            ? { text: `最多可创建${maxcreate}个群组`, icon: 'i-ri-group-line', note: members ? `群成员上限${members}人` : '不限人数' }
            : missing('不可创建群组'),
          maxjoin ? { text: `最多可加入${maxjoin}个群组`, icon: 'i-ri-team-line' } : missing('不可加入群组'),
        ]
      : [],
    ...inSquare
      ? [squareLimit ? { text: `可同步${squareLimit}条动态到广场`, icon: 'i-ri-compass-3-line' } : missing('不可同步动态到广场')]
      : [],
    hideadvs ? { text: '全站无广告', icon: 'i-ri-shield-check-line' } : missing('站内展示所有广告'),
    { text: `每日刷新次数${group.dailyRefreshLimit}次`, icon: 'i-ri-refresh-line' },
    { text: `每日群发次数${group.dailyMassSendingLimit}次`, icon: 'i-ri-megaphone-line' },
    ...group.moreInterestsText ? [{ text: group.moreInterestsText, icon: 'i-ri-gift-line' }] : [],
  ]
}
