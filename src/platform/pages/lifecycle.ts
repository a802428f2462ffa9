import type { Query } from './address'

/** What a closed page still does for the member. */
export interface Errand {
  /** false once nobody needs the page any more */
  isOpen: () => boolean
  /** Whether opening the same address now shows this page again, as the member left it, in place of a new one. */
  mayReturn: () => boolean
}

interface PageHooks {
  load: (query: Query) => void
  show: () => void
  hide: () => void
  unload: () => void
  close: () => Errand | undefined
  backPress: () => boolean
  pullDownRefresh: () => Promise<unknown> | void
  reachBottom: () => void
  pageScroll: (top: number) => void
  menuButton: () => void
}

export type HookName = keyof PageHooks
export type Hook<K extends HookName> = PageHooks[K]
export type HookLists = { [K in HookName]: Hook<K>[] }

export const hookLists = (): HookLists => ({
  load: [],
  show: [],
  hide: [],
  unload: [],
  close: [],
  backPress: [],
  pullDownRefresh: [],
  reachBottom: [],
  pageScroll: [],
  menuButton: [],
})

/** Calls the hooks and gives their results. An error in one of them is logged and doesn't stop the others. */
export function runHooks<A extends unknown[], R>(hooks: ((...args: A) => R)[], ...args: A): R[] {
  return [...hooks].flatMap((hook) => {
    try {
      return [hook(...args)]
    }
    catch (error) {
      console.error('A page event failed:', error)
      return []
    }
  })
}
