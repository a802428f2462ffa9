/*
 * Runs usePackages and usePurchase together in a test page, with the calls of `core` replaced by
 * spies. One scenario leads from the first load over the targeting sheet to a reload with a
 * changed offer, and checks which choices survive and what is finally ordered.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import { type Packages, usePackages } from './usePackages'
import { usePurchase } from './usePurchase'
import { useTargeting } from './useTargeting'

const sale = {
  packages: [{ id: '1', name: '体验', fans_num: 0 }, { id: '2', name: '进阶', fans_num: 20 }],
  pool_nodes: [{ id: 7, label: '主账号', second: 1 }, { id: 8, label: '工作室' }],
  advertiser_agreement_title: '服务协议',
  advertiser_agreement_url: 'https://site.test/a',
}

it('keeps what is chosen while it is offered, and buys for the slot that was chosen at the first tap', async () => {
  const get = vi.spyOn(core, 'get').mockResolvedValue({ type: 'success', message: '', data: sale })
  vi.spyOn(core, 'confirm').mockResolvedValue(true)
  vi.spyOn(core, 'report').mockReturnValue(true)
  const post = vi.spyOn(core, 'post').mockResolvedValue({ type: 'error', message: '' })
  let page!: Packages
  let purchase!: ReturnType<typeof usePurchase>
  await openTestPage({ setup: () => (page = usePackages(), purchase = usePurchase(page, useTargeting()), () => null) })
  await flushPromises()
  const chosen = () => [page.currentAdSlot.value?.id, page.selectedPackageId.value, page.agreementChecked.value]
  // Slot 7 is marked by `second`, package '1' is the first that may be bought, and the agreement
  // is unticked.
  expect(chosen()).toEqual([7, '1', false])

  page.chosenAdSlotId.value = 8
  page.selectedPackageId.value = '2'
  page.agreementChecked.value = true
  // Package '2' brings 20 contacts, so this opens the targeting sheet, which remembers slot 8, and
  // posts nothing yet.
  await purchase.onConfirmPay()
  await page.loadPackageList()
  expect(chosen()).toEqual([8, '2', true])

  // Slot 8 disappears and the agreement gets a new title: the slot falls back to 7 and the tick is
  // cleared, while package '2' stays.
  get.mockResolvedValue({ type: 'success', message: '', data: { ...sale, pool_nodes: sale.pool_nodes.slice(0, 1), advertiser_agreement_title: '新协议' } })
  await page.loadPackageList()
  expect(chosen()).toEqual([7, '2', false])
  await purchase.confirmFriendFilters()
  // The order still names slot 8, although the page now shows 7.
  expect(post.mock.lastCall?.[1]).toMatchObject({ advertiser_id: 8, package_id: '2' })
})
