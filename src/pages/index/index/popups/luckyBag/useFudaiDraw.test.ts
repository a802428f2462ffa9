/*
 * Drives the lucky bag through its composable on a test page with a fake clock. Covered are the
 * daily limit, the behaviour below other overlays, and the course of a draw.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openOverlay } from '@/platform/overlays'
import { storage } from '@/platform/storage'
import { openTestPage } from '@/platform/testing'
import { useFudaiDraw } from './useFudaiDraw'

let draw: ReturnType<typeof useFudaiDraw>
let close = () => {}
const offer = (more: object = {}) => vi.spyOn(core, 'get').mockResolvedValue({ type: 'success', enabled: true, available_chances: 2, popup_daily_limit: 2, ...more })

beforeEach(async () => {
  // Starts at noon, so the steps of five seconds stay within one day.
  vi.useFakeTimers({ now: new Date(2026, 0, 5, 12) })
  core.userinfo = { ...core.userinfo, uid: 7 }
  storage.clear()
  offer()
  // The composable needs the page and scope of a component, so it is called in `setup`.
  const page = await openTestPage({ setup: () => { draw = useFudaiDraw(() => {}); return () => null } })
  close = () => page.unmount()
})
afterEach(() => {
  close()
  vi.useRealTimers()
})

async function opens(options?: { bypassThrottle: boolean }) {
  // Passes the interval of 4000 ms between checks. Dismissing afterwards matters too, since a
  // visible popup ignores further checks.
  await vi.advanceTimersByTimeAsync(5000)
  await draw.checkChance(options)
  const isOpen = draw.visible.value
  draw.dismiss()
  return isOpen
}

it('appears by itself up to the daily limit, and always on request', async () => {
  // Openings on request don't count: the first and third calls use up the limit of 2, so the
  // fourth stays closed and the fifth, on request, opens.
  expect([await opens(), await opens({ bypassThrottle: true }), await opens(), await opens(), await opens({ bypassThrottle: true })]).toEqual([true, true, true, false, true])
  await vi.advanceTimersByTimeAsync(86_400_000)
  expect(await opens()).toBe(true)
  storage.clear()
  // A limit of 0 stops the popup from appearing by itself, even with nothing counted yet.
  offer({ popup_daily_limit: 0 })
  expect(await opens()).toBe(false)
  offer({ enabled: false })
  expect(await opens({ bypassThrottle: true })).toBe(false)
})

it('never appears above another overlay', async () => {
  const answered = openOverlay(() => {})
  expect(await opens()).toBe(false)
  answered()
  expect(await opens()).toBe(true)
})

it('spins for a moment, then shows the content of the bag, or offers it again after an error', async () => {
  const post = vi.spyOn(core, 'post').mockResolvedValue({ type: 'success', message: { amount: '1.88', remaining_chances: 0 } })
  await draw.checkChance()
  const drawn = draw.draw()
  // A second tap during the spin is ignored, hence the single request below.
  void draw.draw()
  await vi.advanceTimersByTimeAsync(899)
  // The reply is there at once, but the result waits for the full 900 ms.
  expect(draw.status.value).toBe('opening')
  await vi.advanceTimersByTimeAsync(1)
  await drawn
  expect(post).toHaveBeenCalledOnce()
  expect([draw.status.value, draw.prizeAmount.value, draw.availableChances.value]).toEqual(['opened', '1.88', 0])
  draw.again()
  expect(draw.status.value).toBe('no_chance')

  post.mockResolvedValue({ type: 'error', message: '' })
  // The previous bag used up the chances, so the status is set directly to allow another draw.
  draw.status.value = 'closed'
  const refused = draw.draw()
  await vi.advanceTimersByTimeAsync(900)
  await refused
  expect(draw.status.value).toBe('closed')
})
