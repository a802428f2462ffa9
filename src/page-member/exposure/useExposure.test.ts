/*
 * Runs the composable in a test page with a stubbed `core` and follows the selection through two
 * purchases. Each purchase reloads the page data, so the stubbed `get` decides what is still
 * offered afterwards.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import { useExposure } from './useExposure'

it('keeps node and package after a purchase while they are offered, but starts another node with its first package', async () => {
  const sale = { subNodes: [{ nodeId: '8', name: '工作室' }], packages: [{ id: '1', starLevel: 1 }, { id: '2', starLevel: 2 }] }
  const get = vi.spyOn(core, 'get').mockResolvedValue({ type: 'success', data: sale })
  vi.spyOn(core, 'confirm').mockResolvedValue(true)
  vi.spyOn(core, 'toast').mockReturnValue()
  vi.spyOn(core, 'post').mockResolvedValue({ type: 'success' })
  let page!: ReturnType<typeof useExposure>
  await openTestPage({ setup: () => (page = useExposure(), () => null) })
  await flushPromises()
  const buy = async () => {
    await page.onConfirmPay()
    await flushPromises()
    return [page.selectedNodeKey.value, page.selectedPackageId.value]
  }

  // Moves away from the first package, so that the reset to '1' after the change of node can be
  // seen.
  page.selectPackage('2')
  page.selectedNodeKey.value = '8'
  await flushPromises()
  expect(page.selectedPackageId.value).toBe('1')
  page.selectPackage('2')
  expect(await buy()).toEqual(['8', '2'])
  // Node '8' is gone after this purchase, so the selection returns to MAIN, and that change of
  // node resets the package.
  get.mockResolvedValue({ type: 'success', data: { ...sale, subNodes: [] } })
  expect(await buy()).toEqual(['MAIN', '1'])
})
