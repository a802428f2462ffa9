import { nextTick, shallowReactive, shallowRef, type Component, type ShallowRef } from 'vue'
import { dismissOverlay } from '../overlays'
import { readAddress, type Query } from './address'
import { isAppVisible, onAppHide, onAppShow } from './appVisibility'
import { hookLists, runHooks, type HookLists } from './lifecycle'
import { cancelOpening, fetchPage } from './opening'
import { defaultTitle, findPage, homePath, PageFailed, type PageSettings } from './registry'

export interface OpenPage {
  readonly id: number
  readonly path: string
  readonly query: Readonly<Query>
  readonly settings: PageSettings
  title: string
  /** colours of the bar above the page */
  barColor: string
  barTextColor: string
}

/** What the platform itself knows about an open page. */
export interface PageEntry extends OpenPage {
  readonly component: Component
  readonly hooks: HookLists
  mounted: boolean
  shown: boolean
  scroller: HTMLElement | null
}

export type OpenMode = 'push' | 'replace' | 'relaunch'

export const entries = shallowRef<PageEntry[]>([])
/** Whether the latest change of the stack slides a page in or out. */
export const sliding = shallowRef(false)

/** Bottom to top. */
export const pageStack: Readonly<ShallowRef<OpenPage[]>> = entries
export const topPage = (): OpenPage | undefined => entries.value.at(-1)

/** Waits until a covered page shows again; for one that has closed, nothing happens. */
export function onceOnTop(id: number | undefined, task: () => void): void {
  const shows = entries.value.find(page => page.id === id)?.hooks.show
  const once = () => {
    shows?.splice(shows.indexOf(once), 1)
    task()
  }
  shows?.push(once)
}

let lastId = 0
let line: Promise<unknown> = Promise.resolve()

function inOrder<T>(task: () => Promise<T>): Promise<T> {
  const result = line.then(task)
  line = result.catch(() => {})
  return result
}

function createEntry(settings: PageSettings, query: Query, component: Component): PageEntry {
  return shallowReactive({
    id: ++lastId,
    path: settings.path,
    query,
    settings,
    title: settings.title ?? defaultTitle(),
    barColor: settings.titleBarColor ?? (settings.lightStatusBar ? '#333333' : '#F8F8F8'),
    barTextColor: settings.lightStatusBar ? '#ffffff' : '#333333',
    component,
    hooks: hookLists(),
    mounted: false,
    shown: false,
    scroller: null,
  })
}

function updateShown() {
  const top = entries.value.at(-1)
  for (const page of entries.value) {
    if (page.shown && (page !== top || !isAppVisible())) {
      page.shown = false
      runHooks(page.hooks.hide)
    }
  }
  if (top?.mounted && !top.shown && isAppVisible()) {
    top.shown = true
    runHooks(top.hooks.show)
  }
}

onAppHide(updateShown)
// The app's own listeners come first, so that pages find it awake.
onAppShow(() => queueMicrotask(updateShown))

/** Runs once the page's own setup is through, so its first drawing knows the query, and again for the components drawn with it. */
export function loadEntry(page: PageEntry): void {
  runHooks(page.hooks.load.splice(0), { ...page.query })
}

export function showEntry(page: PageEntry, scroller: HTMLElement | null): void {
  page.scroller = scroller
  loadEntry(page)
  page.mounted = true
  updateShown()
}

async function change(next: PageEntry[], slide: boolean) {
  const closed = entries.value.filter(page => !next.includes(page)).reverse()
  sliding.value = slide
  entries.value = next
  for (const page of closed)
    runHooks(page.hooks.unload)
  updateShown()
  await nextTick()
}

/**
 * Opens "/page-member/index?uid=5"; quick successive calls run in order. Params travel beside the address, value by value.
 * Rejects with `PageFailed` when there is no such page or its code doesn't arrive.
 */
export function openPage(address: string, mode: OpenMode = 'push', params?: Record<string, unknown>): Promise<void> {
  return inOrder(async () => {
    const { path, query } = readAddress(address, params)
    const settings = findPage(path)
    if (!settings)
      throw new PageFailed('unknown', path)
    const component = await fetchPage(path, entries.value.length > 0)
    if (!component)
      return
    const below = { push: entries.value, replace: entries.value.slice(0, -1), relaunch: [] }[mode]
    await change([...below, createEntry(settings, query, component)], mode === 'push' && below.length > 0)
  })
}

/** The innermost listener is asked first; one refusal is enough. */
function refusesBack(page: PageEntry) {
  return [...page.hooks.backPress].reverse().some(hook => runHooks([hook])[0])
}

/** False when the page on top refuses, or when nothing lies beneath it. */
export function goBack(delta = 1): Promise<boolean> {
  return inOrder(async () => {
    const stack = entries.value
    const top = stack.at(-1)
    if (!top || refusesBack(top) || stack.length === 1)
      return false
    await change(stack.slice(0, Math.max(1, stack.length - Math.max(1, delta))), true)
    return true
  })
}

/** Leaves nothing but the home page beneath the one on top, or closes only the pages of that path there. */
export function closeCovered(path?: string): Promise<void> {
  const stays = (page: OpenPage) => path === undefined ? page.path === homePath() : page.path !== path
  return inOrder(() => change(entries.value.filter((page, index, { length }) => index === length - 1 || stays(page)), false))
}

/** A back from a page that stands alone: the home page afresh. False when the page refuses. */
export async function goHome(): Promise<boolean> {
  const top = entries.value.at(-1)
  if (top && refusesBack(top))
    return false
  await openPage(`/${homePath()}`, 'relaunch')
  return true
}

/** The member's own back: the browser's button or the platform's title bar. A page that stands alone gives way to the home page. */
export async function pressBack(): Promise<void> {
  if (dismissOverlay() || cancelOpening())
    return
  const top = entries.value.at(-1)
  if (!top || entries.value.length > 1 || top.path === homePath() || top.settings.quit)
    await goBack()
  else
    await goHome()
}
