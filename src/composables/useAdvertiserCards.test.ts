/*
 * Checks how often `useAdvertiserCards` asks for a card and what makes it stop, using fake timers
 * and a mocked `core.get`. A small host component prints the `uid` of the current card, which the
 * tests read from the page. Leaving and returning are imitated by changing
 * `document.visibilityState` and dispatching the event by hand.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import { useAdvertiserCards } from './useAdvertiserCards'

const get = vi.fn()
beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(core, 'get').mockImplementation(get)
  // The tests share `get`, so the calls and replies of the previous one have to be cleared.
  get.mockReset()
  core.userinfo = { ...core.userinfo, uid: 1 }
})
afterEach(() => void vi.useRealTimers())

const host = defineComponent({
  setup() {
    const card = useAdvertiserCards('slot')
    return () => h('p', card.value?.uid)
  },
})

it('shows twenty cards in total, continues after a pause, and then stops', async () => {
  let uid = 0
  get.mockImplementation(async () => ({ visible: true, card: { uid: ++uid } }))
  const page = await openTestPage(host)
  // A first card and nine more at steps of five seconds make ten after 45 seconds; the extra 100
  // ms leave room for the last reply.
  await vi.advanceTimersByTimeAsync(5000 * 9 + 100)
  expect(page.find('p').text()).toBe('10')
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(get).toHaveBeenCalledTimes(10)
  visibility.mockReturnValue('visible')
  document.dispatchEvent(new Event('visibilitychange'))
  // Enough time for thirty more cards at that pace, yet the total has to end at twenty, and
  // returning once more must not add another.
  await vi.advanceTimersByTimeAsync(5000 * 30)
  visibility.mockReturnValue('hidden')
  document.dispatchEvent(new Event('visibilitychange'))
  visibility.mockReturnValue('visible')
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.advanceTimersByTimeAsync(5000)
  expect(get).toHaveBeenCalledTimes(20)
  // The twentieth request names the cards already shown, "1,2,3" and so on up to 19.
  expect(get.mock.lastCall![1]).toEqual({ exclude: Array.from({ length: 19 }, (_, index) => index + 1).join(',') })
  expect(page.find('p').text()).toBe('20')
  page.unmount()
})

// The numbers are the requests made within 20 seconds and the total after the page was left and
// shown again. A closed slot or a refusal is tried once more on return, while an empty slot stays
// at one request.
it.each([
  ['a slot that stays closed', { visible: false }, 7, 8],
  ['a refusal', { type: 'error', message: '' }, 1, 2],
  ['an empty slot', { visible: true, card: null }, 1, 1],
])('stops after %s, until the page is shown again or permanently', async (_, reply, first, afterReturn) => {
  get.mockResolvedValue(reply)
  const page = await openTestPage(host)
  await vi.advanceTimersByTimeAsync(20_000)
  expect(get).toHaveBeenCalledTimes(first)
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  document.dispatchEvent(new Event('visibilitychange'))
  visibility.mockReturnValue('visible')
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.advanceTimersByTimeAsync(100)
  expect(get).toHaveBeenCalledTimes(afterReturn)
  page.unmount()
})
