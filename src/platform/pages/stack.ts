import { nextTick, shallowReactive, shallowRef, type Component, type ShallowRef } from 'vue'
import { dismissOverlay } from '../overlays'
import { readAddress, type Query } from './address'
import { isAppVisible, onAppHide, onAppShow } from './appVisibility'
import { hookLists, runHooks, type Errand, type HookLists } from './lifecycle'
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

/** An open page with the data that only the platform uses. */
export interface PageEntry extends OpenPage {
  readonly component: Component
  readonly hooks: HookLists
  mounted: boolean
  shown: boolean
  scroller: HTMLElement | null
}

/** A closed page that goes on unseen. */
interface UnseenPage {
  page: PageEntry
  errands: Errand[]
}

export type OpenMode = 'push' | 'replace' | 'relaunch'

export const entries = shallowRef<PageEntry[]>([])
export const unseen = shallowRef<UnseenPage[]>([])
/** Whether the latest change of the stack slides a page in or out. */
export const sliding = shallowRef(false)

/** Bottom to top. */
export const pageStack: Readonly<ShallowRef<OpenPage[]>> = entries
export const topPage = (): OpenPage | undefined => entries.value.at(-1)

/** Removes the closed pages whose errands are done. */
export function endErrands(): void {
  const atWork = unseen.value.filter(({ errands }) => errands.some(errand => errand.isOpen()))
  if (atWork.length === unseen.value.length)
    return
  // A page that slides out would be seen again.
  sliding.value = false
  unseen.value = atWork
}

/** Runs the task when the page is on top again; never, if the page has been closed. */
export function onceOnTop(id: number | undefined, task: () => void): void {
  const shows = entries.value.find(page => page.id === id)?.hooks.show
  const once = () => {
    shows?.splice(shows.indexOf(once), 1)
    task()
  }
  shows?.push(once)
}

let lastId = 0
let queue: Promise<unknown> = Promise.resolve()

function enqueue<T>(task: () => Promise<T>): Promise<T> {
  const result = queue.then(task)
  queue = result.catch(() => {})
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
// The app's own listeners run first, so that pages find it active again.
onAppShow(() => queueMicrotask(updateShown))

/**
 * Calls the load hooks: after the page's setup, so that its first rendering has the query, and again for hooks of its
 * components.
 */
export function loadEntry(page: PageEntry): void {
  runHooks(page.hooks.load.splice(0), { ...page.query })
}

export function showEntry(page: PageEntry, scroller: HTMLElement | null): void {
  page.scroller = scroller
  loadEntry(page)
  page.mounted = true
  updateShown()
}

/** Links to the page that follows say nothing about what the page shows. */
const subjectOf = ({ linkQuery }: PageSettings, query: Query) =>
  JSON.stringify(Object.entries(query).filter(([name]) => !linkQuery?.includes(name)).sort())

/** Takes an unseen page back that the member has left unfinished. */
function takeBack(settings: PageSettings, query: Query): PageEntry | undefined {
  const found = unseen.value.find(({ page, errands }) =>
    page.path === settings.path && subjectOf(settings, page.query) === subjectOf(settings, query) && errands.some(errand => errand.isOpen() && errand.mayReturn()))
  unseen.value = unseen.value.filter(other => other !== found)
  return found?.page
}

async function change(next: PageEntry[], slide: boolean) {
  const closed = entries.value.filter(page => !next.includes(page)).reverse()
  sliding.value = slide
  const busy = closed.map(page => ({ page, errands: runHooks(page.hooks.close).flatMap(errand => errand ?? []) })).filter(({ errands }) => errands.length)
  unseen.value = [...unseen.value, ...busy]
  entries.value = next
  for (const page of closed) {
    page.shown = false
    runHooks(page.hooks.unload)
  }
  updateShown()
  await nextTick()
}

/**
 * Opens an address such as "/page-member/index?uid=5". Calls in quick succession run in order. `params` are added to
 * the query without encoding. Rejects with `PageFailed` when the page doesn't exist or can't be loaded.
 */
export function openPage(address: string, mode: OpenMode = 'push', params?: Record<string, unknown>): Promise<void> {
  return enqueue(async () => {
    const { path, query } = readAddress(address, params)
    const settings = findPage(path)
    if (!settings)
      throw new PageFailed('unknown', path)
    const component = await fetchPage(path, entries.value.length > 0)
    if (!component)
      return
    const below = { push: entries.value, replace: entries.value.slice(0, -1), relaunch: [] }[mode]
    await change([...below, takeBack(settings, query) ?? createEntry(settings, query, component)], mode === 'push' && below.length > 0)
  })
}

/** Asks the innermost component first; one refusal is enough. */
function refusesBack(page: PageEntry) {
  return [...page.hooks.backPress].reverse().some(hook => runHooks([hook])[0])
}

/** Closes `delta` pages; false when the page on top refuses or is the only one. */
export function goBack(delta = 1): Promise<boolean> {
  return enqueue(async () => {
    const stack = entries.value
    const top = stack.at(-1)
    if (!top || refusesBack(top) || stack.length === 1)
      return false
    await change(stack.slice(0, Math.max(1, stack.length - Math.max(1, delta))), true)
    return true
  })
}

/** Closes the pages below the one on top except for the home page, or only those with the given path. */
export function closeCovered(path?: string): Promise<void> {
  const stays = (page: OpenPage) => path === undefined ? page.path === homePath() : page.path !== path
  return enqueue(() => change(entries.value.filter((page, index, { length }) => index === length - 1 || stays(page)), false))
}

/** Replaces all pages by the home page; false when the page on top refuses. */
export async function goHome(): Promise<boolean> {
  const top = entries.value.at(-1)
  if (top && refusesBack(top))
    return false
  await openPage(`/${homePath()}`, 'relaunch')
  return true
}

/**
 * Handles the back button of the browser and of the platform's title bar. A page that stands alone is replaced by the
 * home page.
 */
export async function pressBack(): Promise<void> {
  if (dismissOverlay() || cancelOpening())
    return
  const top = entries.value.at(-1)
  if (!top || entries.value.length > 1 || top.path === homePath() || top.settings.quit)
    await goBack()
  else
    await goHome()
}
