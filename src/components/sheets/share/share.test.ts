/*
 * Mounts the share sheet with the module for sharing to other apps mocked, and checks which
 * entries it offers, which result it emits when it closes and what a share into a chat sends. The
 * tests work through `open`, whose helpers tap a button by its label and collect the emitted
 * results.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { shareThrough } from '@/platform/appSharing'
import share from '../share.vue'

/**
 * `vi.mock` is moved above the imports, so its factory can only use variables that `vi.hoisted`
 * creates as early. Tests replace `providers` to change what the phone offers.
 */
const offered = vi.hoisted(() => ({ providers: [] as string[] }))
vi.mock('@/platform/appSharing', () => ({ shareProviders: async () => offered.providers, shareThrough: vi.fn(async () => {}) }))

const shareinfo = { title: '标题', url: 'https://a.test', cover: '', summary: '摘要' }

async function open(props = {}) {
  const panel = mount(share, { props: { showshare: true, shareinfo, ...props }, global: { stubs: { teleport: true } } })
  // The providers arrive through a promise; before it settles, the entries of other apps are
  // missing.
  await flushPromises()
  const tap = async (label: string) => {
    await panel.findAll('button').find(button => button.text() === label)!.trigger('click')
    await flushPromises()
  }
  return { panel, tap, labels: () => panel.findAll('li').map(item => item.text()), results: () => panel.emitted('closeshare')?.flat() }
}

beforeEach(() => {
  core.system = { ...core.system, outershare: true }
  // "other" matches no entry and must not appear; "sinaweibo" is absent, so 微博 isn't expected
  // either.
  offered.providers = ['weixin', 'qq', 'other']
})

it('offers what the phone and the site allow', async () => {
  expect((await open()).labels()).toEqual(['会话', '微信好友', '朋友圈', 'QQ好友', '更多分享', '复制链接'])
  offered.providers = []
  expect((await open({ shareinner: false, sharecopy: false })).labels()).toEqual(['更多分享'])
  core.system = { ...core.system, outershare: false }
  expect((await open()).labels()).toEqual(['会话'])
})

it('forgets an earlier share when it is shown again', async () => {
  const { panel, tap, results } = await open()
  await tap('QQ好友')
  expect(shareThrough).toHaveBeenCalledWith('qq', 'session', '标题:摘要 详情请戳：https://a.test')
  await panel.setProps({ showshare: false })
  await panel.setProps({ showshare: true })
  await tap('取消')
  await tap('复制链接')
  await tap('取消')
  // Sharing to QQ closes the sheet by itself with "success". Showing it again resets the result,
  // so the first 取消 gives "fail". Copying doesn't close the sheet, and its "copy" is reported by
  // the second 取消.
  expect(results()).toEqual(['success', 'fail', 'copy'])
})

it('sends nine avatars with the card of a group', async () => {
  const post = vi.spyOn(core, 'post').mockResolvedValue({ type: 'success', message: { id: 5 } })
  const navito = vi.spyOn(core, 'navito').mockReturnValue(undefined)
  const memberAvatars = Array.from({ length: 12 }, (_, i) => `${i}.png`)
  const { tap, results } = await open({ shareinfo: { ...shareinfo, memberAvatars } })
  await tap('会话')
  expect(post.mock.calls[0]?.[1]).toMatchObject({ desc: '摘要', force_group_card: 1, avatars: JSON.stringify(memberAvatars.slice(0, 9)) })
  // `mid` is the id of the message in the mocked reply to the post.
  expect(navito).toHaveBeenCalledWith('dialog/share', { mid: 5, spct: '[链接]', fp: 'web' })
  await tap('取消')
  expect(results()).toEqual(['inner'])
})
