/*
 * Drives the page stack through a mounted `PageStack` and checks which pages are open and in which
 * order their hooks run. The recorder pages write into the shared `events`, and `takeEvents`
 * empties it, so a check sees only what happened since the last one. Before each test the stack is
 * brought back to a lone home page with an empty log.
 */
import { mount, type VueWrapper } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defineComponent, h, onMounted } from 'vue'
import {
  goBack,
  goHome,
  onBackPress,
  onHide,
  onLoad,
  onShow,
  onUnload,
  onceOnTop,
  openPage,
  pageStack,
  pressBack,
  registerPages,
  usePage,
} from './pages'
import PageStack from './PageStack.vue'

const events: string[] = []
let refuse = false
let stack: VueWrapper

/** A page that records its events and those of a child component. */
function recorder(name: string) {
  const log = (event: string) => () => { events.push(`${name} ${event}`) }
  const Child = defineComponent({
    setup() {
      onShow(log('child show'))
      return () => h('i')
    },
  })
  return defineComponent({
    setup() {
      onLoad((query) => { events.push(`${name} load ${JSON.stringify(query)}`) })
      onShow(log('show'))
      onHide(log('hide'))
      onUnload(log('unload'))
      // Reads `refuse` at each press, so a test can change the answer of a page that is already
      // open.
      onBackPress(() => refuse)
      onMounted(log('mounted'))
      return () => h('div', [usePage().page.path, h(Child)])
    },
  })
}

const later = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))
const paths = () => pageStack.value.map(page => page.path)
const takeEvents = () => events.splice(0)

beforeEach(async () => {
  registerPages(
    ['home', 'a', 'slow', 'missing', 'broken'].map(path => ({ path, title: path })),
    {
      '/src/home.vue': async () => ({ default: recorder('home') }),
      '/src/a.vue': async () => ({ default: recorder('a') }),
      '/src/slow.vue': async () => later(200).then(() => ({ default: recorder('slow') })),
      '/src/broken.vue': async () => { throw new Error('offline') },
      '/src/beside.vue': async () => ({ default: recorder('beside') }),
    },
    { home: 'home', defaultTitle: 'App' },
  )
  stack = mount(PageStack)
  // The stack outlives a test, so a relaunch drops whatever pages the previous one left open.
  await openPage('/home', 'relaunch')
  refuse = false
  takeEvents()
})

afterEach(() => stack.unmount())

it('calls the hooks of a page in order', async () => {
  await openPage('/a?uid=5')
  // The page's show precedes the child's because its setup registers first, and both wait until
  // the page is mounted.
  expect(takeEvents()).toEqual(['home hide', 'a load {"uid":"5"}', 'a mounted', 'a show', 'a child show'])
  expect(document.title).toBe('a')

  await goBack()
  expect(takeEvents()).toEqual(['a unload', 'home show', 'home child show'])

  await openPage('/a')
  takeEvents()
  await openPage('/a', 'replace')
  // Replacing a page by the same address still builds a new one, and the old one gets unload
  // without hide.
  expect(takeEvents()).toEqual(['a unload', 'a load {}', 'a mounted', 'a show', 'a child show'])
  await openPage('/home', 'relaunch')
  expect(takeEvents().slice(0, 2)).toEqual(['a unload', 'home unload'])
})

it('hides only the page on top while the app is in the background', async () => {
  await openPage('/a')
  takeEvents()
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  document.dispatchEvent(new Event('visibilitychange'))
  expect(takeEvents()).toEqual(['a hide'])
  visibility.mockReturnValue('visible')
  document.dispatchEvent(new Event('visibilitychange'))
  await later(0)
  expect(takeEvents()).toEqual(['a show', 'a child show'])
})

it('runs quick navigations in order, however long a page takes to arrive', async () => {
  const results = [openPage('/slow'), openPage('/a'), goBack(), openPage('/a', 'replace'), openPage('/a')]
  await Promise.all(results)
  // `slow` and `a` open, the back closes `a`, the replace puts `a` in the place of `slow`, and the
  // last call adds another `a`.
  expect(paths()).toEqual(['home', 'a', 'a'])
})

it('lets a page refuse a back, but not a replace', async () => {
  await openPage('/a')
  refuse = true
  expect(await goBack()).toBe(false)
  await pressBack()
  expect(paths()).toEqual(['home', 'a'])
  await openPage('/home', 'replace')
  expect(paths()).toEqual(['home', 'home'])
})

it('stays on the home page, and returns there from a page that stands alone', async () => {
  expect(await goBack()).toBe(false)
  await pressBack()
  expect(paths()).toEqual(['home'])
  await openPage('/a', 'relaunch')
  refuse = true
  expect(await goHome()).toBe(false)
  expect(paths()).toEqual(['a'])
  refuse = false
  await pressBack()
  expect(paths()).toEqual(['home'])
})

it('cancels a page that is still loading when the member goes back', async () => {
  const opening = openPage('/slow')
  // Falls between the 150 ms after which the loading state appears and the 200 ms the loader
  // takes.
  await later(170)
  expect(stack.find('.page-opening').exists()).toBe(true)
  await pressBack()
  // A cancelled opening resolves instead of rejecting, so the caller needs no error handling for
  // it.
  await opening
  expect(paths()).toEqual(['home'])
  expect(stack.find('.page-opening').exists()).toBe(false)
})

it.each([
  ['/nowhere', 'unknown'],
  ['/missing', 'unknown'],
  ['/beside', 'unknown'],
  ['/broken', 'load'],
])('%s opens nothing', async (address, reason) => {
  // A relaunch would close the home page, so this also shows that a failed load leaves the old
  // pages untouched, without even a hide.
  await expect(openPage(address, 'relaunch')).rejects.toMatchObject({ reason })
  expect(paths()).toEqual(['home'])
  expect(takeEvents()).toEqual([])
})

it('runs a task when its page is on top again, and drops it when the page closes', async () => {
  const done: string[] = []
  await openPage('/a')
  const [home, a] = pageStack.value
  onceOnTop(home?.id, () => done.push('home'))
  // `a` is already on top, yet its task doesn't run at once. It is dropped when `a` closes, and
  // the `a` opened next is a different page that doesn't inherit it.
  onceOnTop(a?.id, () => done.push('a'))
  await goBack()
  await openPage('/a')
  await goBack()
  expect(done).toEqual(['home'])
})

it('passes query values on without decoding them', async () => {
  await openPage('/a?url=x%26y=1&flag', 'push', { name: 'Tom & Jerry?', uid: 5, none: undefined })
  expect(pageStack.value.at(-1)?.query).toEqual({ url: 'x%26y=1', flag: '', name: 'Tom & Jerry?', uid: '5' })
  // The percent sign is encoded again, so `x%26y=1` becomes `x%2526y%3D1` and one decoding gives
  // back the exact value.
  expect(location.hash).toBe('#/a?url=x%2526y%3D1&flag=&name=Tom%20%26%20Jerry%3F&uid=5')
})
