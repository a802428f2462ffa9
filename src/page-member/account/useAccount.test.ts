/*
 * Tests which account changes are sent, what a refusal does, and how a member without a nickname
 * is held on the page. `openAccount` runs the composable in an empty test page with a mocked
 * `core`. Its `post` mock succeeds, so tests that need a refusal replace it after opening.
 */
import { enableAutoUnmount, flushPromises } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import { useAccount, type Account } from './useAccount'

enableAutoUnmount(afterEach)

const userinfo = { uid: 1, nickname: '', gender: 2, resideprovince: '浙江省', residecity: '杭州市', residedist: '西湖区' }

async function openAccount(query = {}) {
  vi.spyOn(core, 'get').mockImplementation(async route => route === 'appmain' ? { redirect: 'member/account?fd=nick' } : { title: '个人信息', userinfo })
  vi.spyOn(core, 'post').mockResolvedValue({ type: 'success', message: '保存成功' })
  vi.spyOn(core, 'toast').mockReturnValue(undefined)
  const askNickname = vi.fn()
  let account!: Account
  await openTestPage({ setup: () => {
    account = useAccount(askNickname)
    return () => undefined
  } }, query, { path: 'page-member/account' })
  // Lets the first load finish, so that `record` holds the mocked `userinfo` before a test saves
  // anything.
  await flushPromises()
  return { account, askNickname }
}

/**
 * Key and value of each post, in the order of sending.
 */
const sent = () => vi.mocked(core.post).mock.calls.map(([, data]) => [data?.setkey, data?.setvalue])

// Each row has a name, the changes, the expected posts and the result of `save`. The gender 0
// guards against a plain truthiness check, which would drop it like an empty text.
it.each([
  ['an empty text is not sent', { nickname: '' }, [], false],
  ['0 is sent', { gender: 0 }, [['gender', 0]], true],
  ['a region is sent part by part, with an empty district', { resideprovince: '广东省', residecity: '东莞市', residedist: '' }, [['resideprovince', '广东省'], ['residecity', '东莞市'], ['residedist', '']], true],
])('saving: %s', async (_, changes, posts, isSaved) => {
  const { account } = await openAccount()
  expect(await account.save(changes)).toBe(isSaved)
  expect(sent()).toEqual(posts)
})

it('stops at a refusal and keeps the old values', async () => {
  const { account } = await openAccount()
  vi.mocked(core.post).mockResolvedValue({ type: 'error', message: '所在地无效' })
  expect(await account.save({ resideprovince: '广东省', residecity: '东莞市' })).toBe(false)
  // Only the province went out, since its refusal ends the loop before the city.
  expect(sent()).toHaveLength(1)
  expect(account.record.value.userinfo.resideprovince).toBe('浙江省')
})

it('counts a region as saved if only its empty district is refused', async () => {
  const { account } = await openAccount()
  // Refuses empty texts only: province and city succeed, the district fails.
  vi.mocked(core.post).mockImplementation(async (_, data) => ({ type: data?.setvalue ? 'success' : 'error', message: data?.setvalue ? '保存成功' : '内容不能为空' }))
  expect(await account.save({ resideprovince: '广东省', residecity: '东莞市', residedist: '' })).toBe(true)
  expect(core.toast).not.toHaveBeenCalledWith('内容不能为空', undefined, 'error')
})

it('keeps a new member here until a nickname is saved, then opens the home page', async () => {
  const { account, askNickname } = await openAccount({ fd: 'nick', forceRegister: '1' })
  expect([askNickname.mock.calls.length, account.isLocked.value]).toEqual([1, true])
  await account.save({ nickname: '山里的风' })
  // The toast leads to 'home' only because the page was still locked when the nickname was saved.
  expect(core.toast).toHaveBeenCalledWith('保存成功', 'home', 'success')
  expect([core.userinfo.nickname, account.isLocked.value]).toEqual(['山里的风', false])
})
