import { getCurrentScope, hasInjectionContext, inject, onScopeDispose, type InjectionKey } from 'vue'
import type { Query } from './address'
import type { Errand, Hook, HookName } from './lifecycle'
import { topPage, type OpenPage, type PageEntry } from './stack'

export const pageKey: InjectionKey<PageEntry> = Symbol('page')

function ownPage(): PageEntry {
  const page = hasInjectionContext() ? inject(pageKey, undefined) : undefined
  if (!page)
    throw new Error('Page functions work in the setup of a page and of the components in it')
  return page
}

function addHook<K extends HookName>(name: K, hook: Hook<K>) {
  const hooks = ownPage().hooks[name] as Hook<K>[]
  hooks.push(hook)
  if (getCurrentScope()) {
    onScopeDispose(() => {
      const at = hooks.indexOf(hook)
      if (at >= 0)
        hooks.splice(at, 1)
    })
  }
}

export interface PageHandle {
  page: OpenPage
  isOnTop(): boolean
  setTitle(title: string): void
  /** colours of the platform's title bar and of the browser around the page */
  setTitleBarColor(background: string, text: string): void
  scrollTo(top: number, smooth?: boolean): void
  scrollElement: () => HTMLElement | undefined
}

/** The page that contains the calling component. */
export function usePage(): PageHandle {
  const page = ownPage()
  return {
    page,
    isOnTop: () => topPage() === page,
    setTitle: (title) => { page.title = title },
    setTitleBarColor(background, text) {
      page.barColor = background
      page.barTextColor = text
    },
    scrollTo: (top, smooth = false) => page.scroller?.scrollTo({ top, behavior: smooth ? 'smooth' : 'instant' }),
    scrollElement: () => page.scroller ?? undefined,
  }
}

/** Called once, before the page is first rendered. */
export const onLoad = (fn: (query: Query) => void): void => addHook('load', fn)
export const onShow = (fn: () => void): void => addHook('show', fn)
/** Called when another page covers this one, or the app goes to the background. */
export const onHide = (fn: () => void): void => addHook('hide', fn)
export const onUnload = (fn: () => void): void => addHook('unload', fn)
/** Called when the page is closed, however that happens. With an errand, it goes on unseen until `endErrands` finds it done. */
export const onClose = (fn: () => Errand | undefined): void => addHook('close', fn)
/** Called before the page is closed by "back"; returning true keeps it open. */
export const onBackPress = (fn: () => boolean): void => addHook('backPress', fn)
/** The indicator ends when the promise settles. */
export const onPullDownRefresh = (fn: () => Promise<unknown> | void): void => addHook('pullDownRefresh', fn)
export const onReachBottom = (fn: () => void): void => addHook('reachBottom', fn)
export const onPageScroll = (fn: (top: number) => void): void => addHook('pageScroll', fn)
/** The button at the right of the platform's title bar. */
export const onMenuButton = (fn: () => void): void => addHook('menuButton', fn)
