/*
 * Describes the rows that lead from the settings to other pages, as data with small functions for
 * the tag and the visibility. These functions take the account record when they are called, so the
 * tags follow a reloaded record; the tag for 青少年模式 reads `core.userset` instead. openRow follows a
 * row's route, or shows a toast for a row without one.
 */
import { core } from '@/core'
import type { AccountRecord } from './setting.dto'

interface LinkRow {
  text: string
  /** Absent if the page doesn't exist yet. */
  route?: string
  /** the text at the row's end */
  tag?: (record: AccountRecord) => string
  /**
   * Absent for a row that has no condition.
   */
  isShown?: (record: AccountRecord) => boolean
}

export const UNBOUND = '未绑定'

const usesProviders = ({ quicklogin }: AccountRecord) => quicklogin

/** Rows that open other pages, grouped by heading. */
export const linkGroups: { title: string, rows: LinkRow[] }[] = [
  {
    title: '账户与绑定',
    rows: [
      { text: '手机号', route: 'bind/mobile', tag: ({ account }) => account.mobile || UNBOUND },
      { text: '微信', route: 'bind/account', tag: ({ account }) => account.weixin || UNBOUND, isShown: usesProviders },
      { text: 'QQ', tag: ({ account }) => account.qq || UNBOUND, isShown: usesProviders },
      { text: '青少年模式', route: 'member/teenager', tag: () => core.userset.teenager ? '已保护' : '' },
    ],
  },
  {
    title: '服务与支持',
    rows: [
      { text: '服务商申请', route: 'provider/apply' },
      { text: '商务推广申请', route: 'commission/team-apply' },
      { text: '服务中心申请', route: 'commission/area-apply' },
    ],
  },
]

export function openRow({ route }: LinkRow) {
  if (route)
    core.navito(route)
  else
    core.toast('敬请期待')
}
