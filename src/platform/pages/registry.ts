import { markRaw, type Component } from 'vue'

export interface PageSettings {
  /** from the app's root, without a leading "/" */
  path: string
  /** absent: the default title; empty: the page sets its own */
  title?: string
  pullDownRefresh?: boolean
  /** who renders the title bar; by default the page itself */
  titleBar?: 'own' | 'platform'
  titleBarColor?: string
  /** a button at the right of the platform's title bar, answered by `onMenuButton` */
  menuButton?: boolean
  lightStatusBar?: boolean
  /** background of the window, also visible above and below the page */
  background?: string
  darkPullDown?: boolean
  /** px from the bottom at which `onReachBottom` is told */
  reachBottomDistance?: number
  /** the page itself doesn't scroll */
  fixed?: boolean
  /** only the app itself opens it, never a link or a bookmark */
  inner?: boolean
  /** only the app itself opens it, or a code that the member scans */
  scanned?: boolean
  /** acts as soon as it opens, so not even a reload or a sign-in leads back to it */
  acts?: boolean
  /** the page that links open in its place */
  linkedAs?: string
  /** query values that only the app itself may give, never a link: they act without a tap, or change how the page looks */
  innerQuery?: readonly string[]
  /** query values that are links themselves: to the page that follows */
  linkQuery?: readonly string[]
  /** a back on this page never leaves the app */
  quit?: boolean
}

type Loader = () => Promise<unknown>

/** A page could not be opened: it isn't registered (in this version), or its code could not be loaded. */
export class PageFailed extends Error {
  readonly reason: 'unknown' | 'load'

  constructor(reason: PageFailed['reason'], path: string, cause?: unknown) {
    super(reason === 'unknown' ? `There is no page ${path}` : `The page ${path} didn't load`, { cause })
    this.name = 'PageFailed'
    this.reason = reason
  }
}

const registry = new Map<string, PageSettings>()
const components = new Map<string, Component>()
let loaders: Record<string, Loader> = {}
let entry = { home: '', defaultTitle: '' }

/**
 * Registers the pages. `load` has the loaders by file name, such as "/src/pages/index/index.vue"; files without
 * registered path are ignored.
 */
export function registerPages(settings: PageSettings[], load: Record<string, Loader>, options: { home: string, defaultTitle: string }): void {
  registry.clear()
  components.clear()
  for (const page of settings)
    registry.set(page.path, page)
  loaders = load
  entry = options
}

export const findPage = (path: string): PageSettings | undefined => registry.get(path)
export const homePath = (): string => entry.home
export const defaultTitle = (): string => entry.defaultTitle

export async function loadPage(path: string): Promise<Component> {
  const known = components.get(path)
  if (known)
    return known
  const load = loaders[`/src/${path}.vue`]
  if (!registry.has(path) || !load)
    throw new PageFailed('unknown', path)
  try {
    const component = markRaw((await load() as { default: Component }).default)
    components.set(path, component)
    return component
  }
  catch (error) {
    throw new PageFailed('load', path, error)
  }
}

/** Preloads the code of a page that will be opened soon. False when it could not be loaded. */
export function preparePage(path: string): Promise<boolean> {
  return loadPage(path).then(() => true, () => false)
}
