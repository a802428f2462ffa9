/*
 * Checks that a successful application whose reply carries an order leads to the cashier.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import { useApplying } from './useApplying'

it('opens the cashier if the group charges a fee', async () => {
  // The text is filled in and `localjoin_mode` is 0, so neither the check for empty text nor the
  // request for a position ends the application early.
  vi.spyOn(core, 'get').mockResolvedValue({ title: '', group: { id: 5, name: '', fee: 9.9, localjoin_mode: 0 }, applyinfo: { id: 0, content: '想学', status: 0, remark: '' } })
  vi.spyOn(core, 'post').mockResolvedValue({ type: 'success', message: { tid: 8, message: '请支付进群费用' } })
  const toast = vi.spyOn(core, 'toast').mockReturnValue(undefined)
  let page!: ReturnType<typeof useApplying>
  await openTestPage({ setup: () => (page = useApplying(), () => undefined) }, { gid: '5' })
  // Lets the form load before it is sent.
  await flushPromises()
  await page.doApplyJoin()
  expect(toast.mock.lastCall?.slice(0, 2)).toEqual(['请支付进群费用', 'credit/pay?tid=8&fp=detail'])
})
