/*
 * Runs the real-name composable inside a page that renders nothing, because its load, hide and
 * unload hooks need a real page life cycle. The server's replies and the calls that would leave
 * the page are replaced by spies, and the tests read the outcome from those spies.
 */
import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { closeCovered, openPage } from '@/platform/pages'
import { openTestPage } from '@/platform/testing'
import { useRealName } from './useRealName'

const risky = { title: '', need_video_auth: true, verify: { id: 0 } }
const path = '/pages/index/index'
let page: ReturnType<typeof useRealName>
const component = {
  setup() {
    page = useRealName()
    return () => null
  },
}

// The uid matters: without one the page never signs anybody out, and the first test would have
// nothing to observe.
beforeEach(() => {
  setActivePinia(createPinia())
  core.userinfo = { ...core.userinfo, uid: 1 }
  vi.spyOn(core, 'logout').mockReturnValue(true)
  vi.spyOn(core, 'navito').mockReturnValue(undefined)
  vi.spyOn(core, 'toast').mockReturnValue(undefined)
  vi.spyOn(core, 'get').mockResolvedValue(risky)
})

it('signs the member out when they leave without the face check, but not when another page covers this one', async () => {
  await openTestPage(component)
  await flushPromises()
  await openPage(path)
  await flushPromises()
  await closeCovered()
  expect(core.logout).not.toHaveBeenCalled()
  await openPage(path, 'relaunch')
  expect(core.logout).toHaveBeenCalledOnce()
})

it('lets the member leave after submitting the required data', async () => {
  // The reply leaves out need_video_auth, so submitting goes straight to the post without a face
  // check.
  vi.mocked(core.get).mockResolvedValue({ title: '', requires: ['idcardz'], verify: { id: 0 } })
  const post = vi.spyOn(core, 'post').mockResolvedValue({ type: 'success', message: '' })
  await openTestPage(component)
  await flushPromises()
  // The page of the previous test has just been closed.
  vi.mocked(core.logout).mockClear()
  const { form, photos } = page.identity
  const shownError = async () => {
    await page.submit()
    return vi.mocked(core.toast).mock.lastCall?.[0]
  }
  expect(await shownError()).toBe('请输入您的真实姓名')
  // The number is only tested for being present, so "1" is enough to reach the check of the photo.
  Object.assign(form, { name: '林晓雨', idcard: '1' })
  expect(await shownError()).toBe('请上传身份证正面照')
  photos.idcardz = { path: 'a.png', url: '' }
  // The reload after submitting now reports a member at risk. Leaving would sign them out if the
  // accepted submission weren't remembered.
  vi.mocked(core.get).mockResolvedValue(risky)
  await page.submit()
  expect(post).toHaveBeenCalledWith('authentication/post', { name: '林晓雨', idcard: '1', idcardz: 'a.png', idcardf: '', idcards: '', submit: 1, saveauthente: 'true' })
  await openPage(path, 'relaunch')
  expect(core.logout).not.toHaveBeenCalled()
})
