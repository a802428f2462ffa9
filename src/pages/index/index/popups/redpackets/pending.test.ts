/*
 * Checks the reminder for unopened red packets on a test page with a fake clock, and then the
 * plain functions for its rows, times and incoming messages. The reminder's requests, its
 * dismissal and its daily offer depend on elapsed time, so the order and the length of the steps
 * matter.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openOverlay } from '@/platform/overlays'
import { storage } from '@/platform/storage'
import { openTestPage } from '@/platform/testing'
import { isPacketForMe } from './isPacketForMe'
import { packetRow, timeLeft } from './packetRow'
import { usePendingRedpackets } from './usePendingRedpackets'

/**
 * The empty group name and the blank remark make the row use its fallback texts.
 */
const item = { rid: 12, mid: 0, cid: 9, scene: 'group', group_name: '', sender_avatar: 'a', sender_nickname: 'Li', remark: ' ', expires_at: 0 }

describe('the reminder', () => {
  let reminder: ReturnType<typeof usePendingRedpackets>
  let close = () => {}
  const answer = (meta?: object) => vi.spyOn(core, 'get').mockResolvedValue({ type: 'success', items: [item], meta })

  beforeEach(async () => {
    vi.useFakeTimers({ now: new Date(2026, 0, 5, 12) })
    core.userinfo = { ...core.userinfo, uid: 7 }
    storage.clear()
    answer()
    const page = await openTestPage({ setup: () => { reminder = usePendingRedpackets(); return () => null } })
    close = () => page.unmount()
  })
  afterEach(() => {
    close()
    vi.useRealTimers()
  })

  // Tells whether this call sent a request. Earlier calls are cleared first, after the clock has
  // moved, so they don't count.
  async function ask(after: number, bypassDismissed = false) {
    await vi.advanceTimersByTimeAsync(after)
    vi.mocked(core.get).mockClear()
    await reminder.fetchPending({ bypassDismissed })
    return vi.mocked(core.get).mock.calls.length > 0
  }

  it('limits its requests, and stays closed after a dismissal until a new packet arrives', async () => {
    // An ordinary call 3000 ms after the last request is held back, whereas a bypassing one goes
    // through. Bypassing calls have a shorter limit: refused after 900 ms, allowed after 1500.
    expect([await ask(0), await ask(3000), await ask(0, true), await ask(900, true), await ask(600, true)]).toEqual([true, false, true, false, true])
    expect(reminder.visible.value).toBe(true)
    reminder.dismiss()
    // After a dismissal, 29 minutes are too short for an ordinary call, but a bypassing call
    // reopens the reminder at once. The second dismissal then shows that 30 minutes are enough.
    expect([await ask(29 * 60_000), reminder.visible.value]).toEqual([false, false])
    expect([await ask(0, true), reminder.visible.value]).toEqual([true, true])
    reminder.dismiss()
    expect(await ask(30 * 60_000)).toBe(true)
  })

  it('waits until the open dialog is closed', async () => {
    const answered = openOverlay(() => {})
    // Kept as a promise, not awaited, so that the reminder can be examined while the dialog is
    // still open.
    const fetching = reminder.fetchPending()
    await vi.advanceTimersByTimeAsync(5000)
    expect(reminder.visible.value).toBe(false)
    answered()
    await fetching
    expect(reminder.visible.value).toBe(true)
  })

  it('offers unlimited reminders once a day', async () => {
    // No more popups today and no subscription: the reminder turns into the offer.
    answer({ can_popup: false, has_subscription: false })
    await ask(0)
    expect([reminder.mode.value, reminder.visible.value]).toEqual(['upgrade', true])
    // The request limit has passed, so it is the once-a-day rule that keeps the offer hidden.
    await ask(6000)
    expect(reminder.visible.value).toBe(false)
    await ask(86_400_000)
    expect(reminder.visible.value).toBe(true)
    // With a subscription the exhausted limit no longer matters.
    answer({ can_popup: false, has_subscription: true })
    await ask(6000)
    expect([reminder.mode.value, reminder.visible.value]).toEqual(['normal', true])
  })
})

// 60 seconds still count as about to expire, and 59 minutes 30 seconds are rounded down to 59
// minutes.
it.each([[45, '即将过期'], [60, '即将过期'], [59 * 60 + 30, '还剩 59分钟'], [3 * 3600 + 5 * 60, '还剩 3h 5m']])('%i seconds: %s', (seconds, text) =>
  expect(timeLeft(1000 + seconds, 1000)).toBe(text))

it('shows the group and the sender of the packet', () => {
  expect(packetRow(item)).toMatchObject({ title: '群红包', remark: 'Li：恭喜发财，大吉大利', avatar: 'a' })
  // In a private chat the sender becomes the title and isn't repeated before the remark.
  expect(packetRow({ ...item, scene: 'normal', remark: ' 早安 ' })).toMatchObject({ title: 'Li', remark: '早安' })
})

// A packet in a group needs no `touid`, but a private one must name the member. The text has to
// begin with the marker, so a leading space is enough to rule it out.
it.each([
  ['a group', { dialogtype: 'group' }, true],
  ['the member', { dialogtype: 'normal', touid: 7 }, true],
  ['somebody else', { dialogtype: 'normal', touid: 8 }, false],
  ['nobody, because the text differs', { dialogtype: 'group', spct: ' 【Orvane红包】"a"' }, false],
])('a packet for %s', (_, event, isMine) => expect(isPacketForMe({ type: 'dialog', spct: '【Orvane红包】"a"', ...event }, 7)).toBe(isMine))
