import { core } from '@/core'
import type { AccountRecord } from './record'

export interface LinkRow {
  text: string
  /** Without one there is no page yet. */
  route?: string
  /** what stands beside the text */
  tag: (record: AccountRecord) => string
  isShown?: (record: AccountRecord) => boolean
}

export const unbound = '未绑定'

const usesProviders = ({ quicklogin }: AccountRecord) => quicklogin

/** The rows that lead to other pages, by their headings. */
export const linkGroups: { title: string, rows: LinkRow[] }[] = [
  {
    title: '账户与绑定',
    rows: [
      { text: '手机号', route: 'bind/mobile', tag: ({ account }) => account.mobile || unbound },
      { text: '微信', route: 'bind/account', tag: ({ account }) => account.weixin || unbound, isShown: usesProviders },
      { text: 'QQ', tag: ({ account }) => account.qq || unbound, isShown: usesProviders },
    ],
  },
]

export function openRow({ route }: LinkRow) {
  if (route)
    core.navito(route)
  else
    core.toast('敬请期待')
}
