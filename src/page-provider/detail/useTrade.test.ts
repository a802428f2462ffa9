/*
 * Checks that an order carries the payment chosen before the confirmation, even if a reload
 * removes that choice while the question is open.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import { useTrade } from './useTrade'

vi.mock('@/utils/rewardAd/useRewardAd', () => ({ useRewardAd: () => ({ playing: { value: false }, prepare: async () => {} }) }))

const ways = [{ id: 'balance', name: '余额支付', balance: '100' }, { id: 'online', name: '在线支付' }]
const shop = { providerInfo: { sell_price: 0.05, available_points: 1000 }, ad_entry: {}, payments: ways }

it('pays as the member has chosen and confirmed, whatever is loaded meanwhile', async () => {
  const get = vi.spyOn(core, 'get').mockResolvedValue(shop)
  vi.spyOn(core, 'report').mockReturnValue(true)
  // A refused order makes `buy` reload the trade, so the page stays open for a second try.
  const post = vi.spyOn(core, 'post').mockResolvedValue({ type: 'error', message: '价格已变更' })
  let page!: ReturnType<typeof useTrade>
  await openTestPage({ setup: () => (page = useTrade(), () => null) }, { uid: '4' })
  await flushPromises()
  page.amounts.value.buy = '100'
  page.payment.value = 'online'

  const confirm = vi.spyOn(core, 'confirm').mockResolvedValue(true)
  await page.buy()
  // Lets the reload after the refusal finish; the choice must outlast it.
  await flushPromises()
  expect(page.chosen.value?.id).toBe('online')

  // While the question is open, the page reloads without online payment.
  confirm.mockImplementationOnce(async () => {
    get.mockResolvedValue({ ...shop, payments: ways.slice(0, 1) })
    await page.load()
    return true
  })
  await page.buy()
  expect(post.mock.calls.map(([, order]) => order)).toMatchObject([{ payment: 'online' }, { payment: 'online' }])
  // The order was still sent with "online"; only the page's choice falls back to the first way
  // left.
  expect(page.chosen.value?.id).toBe('balance')
})
