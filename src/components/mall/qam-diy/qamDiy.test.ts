/*
 * Covers how link targets are built, which blocks are drawn and told to load more, and whether a
 * page comes from the cache or the server. Stub blocks replace the real ones, and core.get is
 * mocked. In the cache test each step relies on what the one before has left on show and in the
 * cache.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import DiyBlocks from './DiyBlocks.vue'
import { mallLink } from './openMallLink'
import type { DiyPage } from './qamDiy.dto'
import { useMallPage } from './useMallPage'

/**
 * Vitest moves vi.mock above the imports, so the array that its factory uses has to be hoisted as
 * well.
 */
const { grown } = vi.hoisted(() => ({ grown: [] as string[] }))

vi.mock('./blocks', () => {
  const block = (name: string) => defineComponent({
    props: { params: Object, data: Array, configs: Object, isMore: Number },
    emits: ['jumpToUrl', 'showTop'],
    setup(_, { expose }) {
      expose({ pageLower: () => grown.push(name) })
      return () => h('p', name)
    },
  })
  return { blocks: Object.fromEntries(['goods1', 'goods2', 'title'].map(name => [name, block(name)])) }
})

const page = (id: number, ...types: string[]): DiyPage => ({ title: `${id}`, configs: {}, pagediy: { id, items: types.map(type => ({ type, params: {} })) } })

// The prefix im: is case-sensitive, so IM: becomes a page of the mall, while http is matched in
// any case.
it.each([
  ['im:member/index?uid=3', 'member/index?uid=3'],
  ['HTTPS://a.test/pages/b?c=1', 'HTTPS://a.test/pages/b?c=1'],
  ['/pages/search/search', 'https://mall.test/?i=1&jumpUrl=search%2Fsearch'],
  ['pages/search/search', 'https://mall.test/?i=1&jumpUrl=search%2Fsearch'],
  ['order/list?toTab=0&x=1', 'https://mall.test/?i=1&jumpUrl=order%2Flist%3FtoTab%3D0%26x%3D1'],
  ['IM:mall/index', 'https://mall.test/?i=1&jumpUrl=IM%3Amall%2Findex'],
])('the link %s opens %s', (link, target) => expect(mallLink(link, 'https://mall.test/?i=1')).toBe(target))

it('renders known blocks only, and loads more only for goods at the very end', () => {
  // Plain objects inherit constructor, so this type shows that inherited keys don't count as
  // blocks.
  const drawn = mount(DiyBlocks, { props: { page: page(1, 'goods1', 'constructor', 'title', 'goods2') } })
  expect(drawn.findAll('p').map(block => block.text())).toEqual(['goods1', 'title', 'goods2'])
  drawn.vm.pageLower()
  mount(DiyBlocks, { props: { page: page(1, 'goods1', 'title') } }).vm.pageLower()
  expect(grown).toEqual(['goods2'])
})

it('shows the cached page without a request, and the server\'s page on a reload', async () => {
  const get = vi.spyOn(core, 'get').mockResolvedValue(page(7))
  // Nothing is cached yet, so this requests the page and stores the copy that the next open finds.
  await useMallPage().open()
  expect(get).toHaveBeenCalledOnce()

  const { page: shown, failed, open, load } = useMallPage()
  await open()
  expect(get).toHaveBeenCalledOnce()
  expect(shown.value?.title).toBe('7')

  get.mockResolvedValue(page(8))
  await load()
  expect(shown.value?.title).toBe('8')

  // Neither an id of 0 nor a failed call replaces the page on show, and failed stays false while
  // there is one.
  get.mockResolvedValue(page(0))
  await load()
  get.mockRejectedValue(new CallFailed('network'))
  await load()
  await flushPromises()
  expect([shown.value?.title, failed.value]).toEqual(['8', false])

  // The cached copy carries the former uid, so open requests the page; core.get still rejects,
  // which leaves nothing to show.
  core.userinfo = { ...core.userinfo, uid: 1 }
  const another = useMallPage()
  await another.open()
  expect([another.page.value, another.failed.value]).toEqual([undefined, true])
})
