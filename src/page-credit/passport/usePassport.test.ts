/*
 * Drives the pay password flow through a page with a mocked `core`, checking what reaches
 * `core.post` and what is left in the refs. Digits go in one by one, so a full entry is handled by
 * `press` itself, and `save` is called separately, as a button would do.
 */
import { enableAutoUnmount, flushPromises } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import { usePassport } from './usePassport'

enableAutoUnmount(afterEach)

async function openPassport(payPassport = false) {
  core.userinfo = { ...core.userinfo, uid: 7 }
  // The mocks must be in place before the page opens, because loading it already calls `core.get`.
  // The uid 7 set above is the '7' that masks the expected password.
  vi.spyOn(core, 'get').mockResolvedValue({ title: '支付密码', verifyCode: true, payPassport })
  vi.spyOn(core, 'post').mockResolvedValue({ type: 'success', message: '设置成功' })
  vi.spyOn(core, 'toast').mockReturnValue(undefined)
  vi.spyOn(core, 'report').mockReturnValue(true)
  let passport!: ReturnType<typeof usePassport>
  await openTestPage({ setup: () => {
    passport = usePassport(() => ({ open: () => {}, close: () => {} }))
    return () => undefined
  } })
  await flushPromises()
  const enter = async (digits: string) => {
    [...digits].forEach(digit => passport.press(Number(digit)))
    await flushPromises()
  }
  return { passport, enter }
}

// After a mismatch both entries are dropped, so in the fourth case the third entry counts as a
// first one and there is nothing to store. The rejected password in the last case never becomes a
// first entry, however often it is typed.
it.each([
  ['two equal entries', ['135246', '135246'], true],
  ['one entry', ['135246'], false],
  ['two different entries', ['135246', '135247'], false],
  ['one entry after a mismatch', ['135246', '135247', '135246'], false],
  ['a weak password twice', ['123456', '123456'], false],
])('%s: stored %s', async (_, entries, isStored) => {
  const { passport, enter } = await openPassport()
  for (const digits of entries)
    await enter(digits)
  await passport.save()
  expect(vi.mocked(core.post).mock.calls.map(([, data]) => data)).toEqual(isStored ? [{ password: core.desensitize('135246', '7'), setPayPasspost: '1' }] : [])
})

it('stores nothing when a digit is deleted after two equal entries', async () => {
  const { passport, enter } = await openPassport()
  await enter('135246')
  await enter('135246')
  // Leaves 13524 against the stored 135246, so `save` returns early. The 7 then completes 135247,
  // a mismatch that also clears the first entry.
  passport.remove()
  await passport.save()
  expect(core.post).not.toHaveBeenCalled()
  await enter('7')
  expect(passport.payPassword.value).toBe('')
})

it('asks again for the current password after a wrong one', async () => {
  const { passport, enter } = await openPassport(true)
  passport.remember()
  // Replaces the success reply only now, after the page has loaded.
  vi.mocked(core.post).mockResolvedValue({ type: 'error', message: '支付密码错误' })
  await enter('111222')
  expect([passport.verifyPassword.value, passport.numberList.value]).toEqual([true, []])
})
