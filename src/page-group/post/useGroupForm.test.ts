/*
 * Runs the group form on a test page against a mocked `core`. `open` mounts the form and waits
 * until its group has loaded; the tests then edit `postdata`, save, and look at what was posted.
 * `group` and `redirect` are the server's state, which `beforeEach` resets and a test may change
 * at any moment.
 */
import { enableAutoUnmount, flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { goBack, openPage } from '@/platform/pages'
import { openTestPage } from '@/platform/testing'
import { newGroup } from '../groupSettings'
import { useGroupForm } from './useGroupForm'

enableAutoUnmount(afterEach)

const post = () => vi.mocked(core.post)
let group: object
let redirect: string | undefined

beforeEach(() => {
  group = { id: 0 }
  redirect = undefined
  // Reads `group` at the time of each call, so assigning a new one changes what the next load
  // returns.
  vi.spyOn(core, 'get').mockImplementation(async () => ({ title: '', getpos: false, group }) as never)
  // The reset drops calls counted in earlier tests, which `toHaveBeenCalledOnce` and `calls[0]`
  // depend on.
  vi.spyOn(core, 'post').mockReset().mockImplementation(async () => ({ type: 'success', message: '好', redirect }) as never)
  vi.spyOn(core, 'toast').mockReturnValue()
})

async function open(gid: number) {
  const forms: ReturnType<typeof useGroupForm>[] = []
  await openTestPage({ setup: () => (forms.push(useGroupForm()), () => null) }, { gid })
  await flushPromises()
  return forms[0]!
}

it('creates one group, however often the button is tapped', async () => {
  redirect = 'dialog/index?cid=9&type=group'
  const form = await open(0)
  Object.assign(form.postdata, { name: '合唱团', pic: 'a.png' })
  // The second call starts while the first is still pending, as with a quick double tap.
  await Promise.all([form.doGroupPost(), form.doGroupPost()])
  expect(post()).toHaveBeenCalledOnce()
  // A message with a redirect keeps further taps from the page.
  expect(core.toast).toHaveBeenCalledWith('好', redirect, 'success')
})

it('saves the icon that was set on its own page, even if reloading it failed at first', async () => {
  const settings = { ...newGroup(), id: 5, name: '合唱团', pic: 'a.png' }
  group = settings
  const form = await open(5)
  form.postdata.name = '周三合唱团'
  await openPage('/pages/index/index', 'push', {})
  group = { ...settings, float_icon: { enabled: 1, link: 'https://example.com' } }
  // Fails only the reload that coming back triggers. The icon then stays marked as stale, so
  // saving has to load it again before it posts.
  vi.mocked(core.get).mockResolvedValueOnce({ type: 'error', message: '忙' })
  await goBack(1)
  await flushPromises()
  await form.doGroupPost()
  // The edited name survives because a reload copies only the icon and the exposure into the form.
  expect(post().mock.calls[0]?.[1]).toMatchObject({ data: { name: '周三合唱团', float_icon: { enabled: 1, link: 'https://example.com' } } })
})

it('keeps the tags of servers that send them as a list', async () => {
  group = { ...newGroup(), id: 5, tags: ['户外', '美食'] }
  expect((await open(5)).postdata.tags).toBe('户外,美食')
})

// The server answers with id 0 in both cases. That suits a new group, but for group 5 it must
// count as a failure rather than open an empty form.
it.each([0, 5])('opens group %i as a new one only if it is meant to be new', async (gid) => {
  const form = await open(gid)
  expect(form.failed.value).toBe(gid > 0)
  expect(form.data.value === undefined).toBe(gid > 0)
})
