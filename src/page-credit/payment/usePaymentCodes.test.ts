/*
 * Opens a test page around `usePaymentCodes` and judges it by the requests it sends. The member's
 * own codes keep being reloaded until the page is unmounted, while a scanned code is requested a
 * single time.
 */
import { flushPromises, type VueWrapper } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { openTestPage } from '@/platform/testing'
import { usePaymentCodes } from './usePaymentCodes'

let page: VueWrapper

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(core, 'get').mockResolvedValue({ title: '收付款' })
})
afterEach(() => {
  page.unmount()
  vi.useRealTimers()
})

async function open(query: Record<string, string> = {}) {
  // The setup returns a render function that draws nothing, as only the requests matter.
  page = await openTestPage({ setup: () => (usePaymentCodes(), () => undefined) }, query)
  await flushPromises()
}

const requested = () => vi.mocked(core.get).mock.calls.map(([, fields]) => fields)

it('reloads the codes every minute while the page is open, also after a failure', async () => {
  await open()
  expect(requested()).toEqual([{ act: 'show', paysecret: '' }, {}])
  // Only the first of the two reloads fails; the second must still follow, giving 2 + 2 = 4
  // requests.
  vi.mocked(core.get).mockRejectedValueOnce(new CallFailed('network'))
  await vi.advanceTimersByTimeAsync(120_000)
  expect(requested()).toHaveLength(4)
  page.unmount()
  await vi.advanceTimersByTimeAsync(120_000)
  expect(requested()).toHaveLength(4)
})

// The second row carries the same two values inside an encoded address.
it.each([
  [{ act: 'receive', ps: 'abc' }],
  [{ q: encodeURIComponent('https://site.test/pay?ps=abc&act=receive') }],
])('loads the payer of a scanned code only once: %o', async (query) => {
  await open(query)
  await vi.advanceTimersByTimeAsync(120_000)
  expect(requested()).toEqual([{ act: 'receive', paysecret: 'abc' }])
})
