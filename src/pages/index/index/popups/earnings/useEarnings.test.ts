/*
 * Runs three earnings popups side by side on one page, to check that they queue behind other
 * overlays and behind one another. The test then follows one offer through a failed claim and its
 * repetition.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { openOverlay } from '@/platform/overlays'
import { openTestPage } from '@/platform/testing'
import EarningsPopup from './EarningsPopup.vue'

const waiting = { has_pending: true, total_amount: '12.5' }
/**
 * The three replies hold the result in different places: at the top, in `message.data` and in
 * `redirect`. The first has an amount of 0 and is announced just because a limit is reached.
 */
const replies: Record<string, unknown> = {
  'advertiser.checkCommissionDaily': { ...waiting, total_amount: 0, limit_reached: true },
  'operator.checkAdAllowance': { type: 'success', message: { data: waiting } },
  'advertiser.checkDividend': { redirect: waiting },
}
beforeEach(() => void vi.spyOn(core, 'get').mockImplementation(async route => replies[route] as never))

it('announces one kind after the other, once no other overlay is open', async () => {
  const call = openOverlay(() => {})
  const kinds = ['commission', 'allowance', 'dividend'] as const
  const page = await openTestPage(defineComponent({ setup: () => () => kinds.map(kind => h(EarningsPopup, { kind, visit: 1, shown: true })) }))
  // The popups are mounted together, so those with `show` set are the ones the member sees.
  const open = () => page.findAllComponents({ name: 'van-popup' }).filter(popup => popup.props('show')).map(popup => popup.text())
  await vi.waitFor(() => expect(core.get).toHaveBeenCalledTimes(3))
  // Gives the checks time to get past their replies; they must now be waiting for the open
  // overlay.
  await new Promise(resolve => setTimeout(resolve, 20))
  expect(open()).toEqual([])
  call()

  await vi.waitFor(() => expect(open()).toEqual([expect.stringMatching(/0\.00元.*当前会员收益已上限，请升级/)]))
  await page.findAllComponents({ name: 'van-popup' })[0]!.find('[aria-label=关闭]').trigger('click')
  await vi.waitFor(() => expect(open()).toEqual([expect.stringMatching(/运营师服务津贴到账12\.50福袋/)]))

  // The first claim fails on the network and the next succeeds.
  const post = vi.spyOn(core, 'post').mockRejectedValueOnce(new CallFailed('network')).mockResolvedValue({ type: 'success' })
  const claim = () => page.findAll('button').find(button => button.text() === '立即领取' && button.isVisible())!.trigger('click')
  await claim()
  await vi.waitFor(() => expect(core.get).toHaveBeenCalled())
  await new Promise(resolve => setTimeout(resolve, 20))
  // After the failure the same popup is still open, so the member can try again.
  expect(open()).toHaveLength(1)
  await claim()
  await vi.waitFor(() => expect(open()).toEqual([expect.stringContaining('平台广告主流量津贴到账')]))
  const [first, second] = post.mock.calls
  // Both claims are sent with identical arguments, as a repeated claim of one offer must be
  // recognisable as such.
  expect(second).toEqual(first)
  page.unmount()
})
