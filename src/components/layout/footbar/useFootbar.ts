import { shallowRef, watch } from 'vue'
import { core } from '@/core'
import { inPlace, onTop } from '@/core/openModes'
import { TAB_BAR_KEY } from '@/core/storageKeys'
import { emit, useEvent } from '@/platform/events'
import { storage } from '@/platform/storage'
import { hasIcon } from '@/theme/icons'
import { nativeUrl, needsMember, type FootNav } from './footNav'

export interface FootbarProps {
  /** the configuration's tabs by default; the last known ones while the list is empty */
  navs?: FootNav[]
  /** style name of the background */
  bgColor?: string
  /** colour name of the current tab */
  curColor?: string
  /** key of the current tab; empty on pages that the bar opened */
  current?: string
  /** the page's own address, where a tab opened it */
  curValue?: string
  /** "home" on the home page, where tabs switch the view; any other page is replaced by the page that a tab opens */
  curPage?: string
  /** the page leaves room for the bar itself */
  hideSkeleton?: boolean
}

interface Tab extends FootNav {
  url: string
  badge: boolean
  badgeNum: number
  nativeUrl: string
}

type Badge = Pick<Tab, 'badge' | 'badgeNum'>

/** ms between the two taps of a double tap */
const DOUBLE_TAP = 450

export function useFootbar(props: Required<Omit<FootbarProps, 'navs'>> & Pick<FootbarProps, 'navs'>) {
  const tabs = shallowRef<Tab[]>([])
  /** The latest badge for each key, which may arrive before its tab. */
  const badges = new Map<string, Badge>()
  let lastTap = 0

  function toTab(row: FootNav): Tab {
    const url = String(row.url ?? '')
    const badge = 'badge' in row ? { badge: !!row.badge, badgeNum: row.badgeNum ?? 0 } : badges.get(row.key)
    return { ...row, url, badge: false, badgeNum: 0, ...badge, nativeUrl: nativeUrl(url) }
  }

  watch(() => props.navs ?? core.system.runshow.tabbar, (given) => {
    const rows = given.length ? given : storage.get<FootNav[]>(TAB_BAR_KEY) ?? []
    if (rows.length)
      tabs.value = rows.map(toTab)
  }, { immediate: true })

  useEvent('setFootNavBadge', ({ id, badge = false, badgeNum = 0 }) => {
    badges.set(id, { badge, badgeNum })
    tabs.value = tabs.value.map(tab => tab.key === id ? { ...tab, badge, badgeNum } : tab)
  })

  function isShown(tab: Tab) {
    return props.curValue !== '' && core.page(props.curValue) === core.page(tab.nativeUrl)
  }

  function press(tab: Tab, index: number) {
    const { key, url } = tab
    const isHome = props.curPage === 'home'
    if (props.current && props.current === key) {
      if (isHome && key === 'dialogs')
        countTaps()
    }
    else if (isShown(tab)) {
      return
    }
    else if (!core.userinfo.uid && needsMember(tab)) {
      core.presentLoginConfirmModal({
        title: '请先登录',
        content: '该操作需要先登录，是否现在去登录？',
        authNav: { rd: encodeURIComponent(url ? core.page(url) : core.page('index/index', { nk: key })) },
      })
    }
    else if (url) {
      core.navito(url, {}, isHome ? onTop : inPlace)
    }
    else {
      emit('checkoutBar', { index, key })
      if (!isHome)
        core.back()
    }
  }

  function countTaps() {
    const now = Date.now()
    if (now - lastTap < DOUBLE_TAP) {
      lastTap = 0
      emit('dialogsTabDoubleTap')
    }
    else {
      lastTap = now
    }
  }

  const isCurrent = (tab: Tab) => tab.key === props.current || isShown(tab)

  /** The filled icon for the current tab; a link icon in place of an unknown one. */
  function iconOf(tab: Tab) {
    const { icon = '' } = tab
    const filled = icon.startsWith('i-ri-') ? icon.replace(/-line$/, '-fill') : `${icon}fill`
    return [...isCurrent(tab) ? [filled] : [], icon].find(hasIcon) ?? 'cuIcon-link'
  }

  return { tabs, press, isCurrent, iconOf }
}
