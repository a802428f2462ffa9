/*
 * Checks how the settings sheet and the ad popup take turns on the crowd page. Each test mounts
 * the composable in a bare page, with fake timers and stubbed `core` calls, then moves the clock
 * past the popup's delays. `replies` is shared and read at call time, so a test can change an
 * answer before it opens the page.
 */
import { enableAutoUnmount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import { useCrowdSquare } from './useCrowdSquare'

enableAutoUnmount(afterEach)

/**
 * The member with uid 0 should be dropped, which leaves [5].
 */
const cards = [{ uid: 5, nickname: '小满' }, { uid: 0 }]
const replies: Record<string, unknown> = {}

beforeEach(() => {
  vi.useFakeTimers()
  // Refills the three routes before each test, which undoes a change made by the previous one.
  Object.assign(replies, {
    'member/account': { crowd_category_id: 0, crowd_categories: [{ id: 2, name: '个体商户' }] },
    'member/setting': { userset: { talk_private: 1 } },
    'advertiser.crowdAdPopup': { redirect: { visible: 1, cards } },
  })
  core.userinfo = { ...core.userinfo, uid: 1 }
  const answer = async (route: string) => replies[route] ?? {}
  vi.spyOn(core, 'get').mockImplementation(answer as typeof core.get)
  vi.spyOn(core, 'ask').mockImplementation(answer as typeof core.ask)
  vi.spyOn(core, 'post').mockResolvedValue({ type: 'success', message: '' })
  vi.spyOn(core, 'toast').mockReturnValue(undefined)
})
afterEach(() => vi.useRealTimers())

async function openSquare() {
  let square!: ReturnType<typeof useCrowdSquare>
  await openTestPage({ setup: () => {
    square = useCrowdSquare()
    return () => undefined
  } }, {}, { path: 'page-commission/crowd' })
  return { ...square, popupRequests: () => vi.mocked(core.get).mock.calls.filter(([route]) => route === 'advertiser.crowdAdPopup').length }
}

it('makes a member without a crowd category save one, and shows the ad popup only afterwards', async () => {
  const { settings, advert, popupRequests } = await openSquare()
  await vi.advanceTimersByTimeAsync(5000)
  // Has no effect, as the sheet is forced.
  settings.close()
  await settings.saveCrowdSetting()
  expect(core.toast).toHaveBeenCalledWith('请选择归属人群')
  expect([settings.showCrowdSettingPopup.value, popupRequests(), vi.mocked(core.post).mock.calls.length]).toEqual([true, 0, 0])

  settings.form.value.crowd_category_id = 2
  await settings.saveCrowdSetting()
  expect(vi.mocked(core.post).mock.calls.map(([, data]) => [data?.setkey, data?.setvalue])).toEqual([['crowd_category_id', 2], ['talk_private', 1], ['validation_apply', 0], ['show_in_crowd', 1]])
  // The first attempt ended while the settings were pending, so the next one waits 500 ms: no
  // request at 499, one at 500.
  await vi.advanceTimersByTimeAsync(499)
  expect(popupRequests()).toBe(0)
  await vi.advanceTimersByTimeAsync(1)
  expect([settings.showCrowdSettingPopup.value, advert.visible.value, advert.cards.value.map(({ uid }) => uid)]).toEqual([false, true, [5]])
})

it('never shows the ad popup above the settings, and requests it only once', async () => {
  replies['member/account'] = { ...replies['member/account'] as object, crowd_category_id: 2 }
  const { settings, advert, popupRequests } = await openSquare()
  // Opens the settings 100 ms before the first attempt, which is due at 800 ms.
  await vi.advanceTimersByTimeAsync(700)
  await settings.openCrowdSettingPopup()
  await vi.advanceTimersByTimeAsync(5000)
  expect([settings.showCrowdSettingPopup.value, advert.visible.value, popupRequests()]).toEqual([true, false, 0])
  settings.close()
  await vi.advanceTimersByTimeAsync(500)
  expect(advert.visible.value).toBe(true)

  advert.visible.value = false
  await settings.openCrowdSettingPopup()
  settings.close()
  // No delay has to pass: the cards are already loaded, so the watcher shows them directly and the
  // request count stays at 1.
  await vi.advanceTimersByTimeAsync(0)
  expect([advert.visible.value, popupRequests()]).toEqual([true, 1])
})
