/*
 * Checks the notifications for incoming messages against a simulated phone: which phones and
 * messages get one, how the channel is prepared, what happens when posting fails, and what the log
 * keeps. The module holds state between calls, so each test imports it afresh, and variations of
 * one phone and one request provide the cases.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { AndroidNotifications } from '@/platform/androidNotifications'

const request = { messageID: '7-a9', title: 'Mei', content: 'hello', extras: { redirect: '', id: 5, mode: 'privateChat' } }
const manager = { importanceOf: vi.fn(), createChannel: vi.fn(), deleteChannel: vi.fn(), post: vi.fn() }
const phone: AndroidNotifications = { brand: 'HONOR', sdk: 31, manager }
let push: typeof import('./huaweiPush')

beforeEach(async () => {
  // The reset has to precede the import below, or log lines from one test would count in the next.
  // The mocks are reset before the console is silenced, because a later reset would undo that.
  vi.resetModules()
  vi.resetAllMocks()
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(console, 'info').mockReturnValue()
  push = await import('./huaweiPush')
})

it.each([
  ['another phone', { ...phone, brand: 'Pixel' }, request],
  ['a browser', undefined, request],
  ['an empty message', phone, { ...request, content: '' }],
])('shows no notification for %s', (_, android, given) => {
  expect(push.showIncomingMessageNotification(given, android)).toBe(false)
  expect(manager.post).not.toHaveBeenCalled()
})

it('recreates a channel with lowered importance once, and posts each message on it', () => {
  // The mock reports the lowered importance even after the channel was recreated, so code that
  // went by this value alone would delete the channel a second time.
  manager.importanceOf.mockReturnValue(2)
  expect(push.showIncomingMessageNotification(request, phone)).toBe(true)
  push.showIncomingMessageNotification(request, phone)
  expect(manager.deleteChannel).toHaveBeenCalledOnce()
  expect(manager.createChannel).toHaveBeenCalledOnce()
  expect(manager.post).toHaveBeenCalledTimes(2)
  // The id 79 consists of the digits in '7-a9'.
  expect(manager.post).toHaveBeenCalledWith({ id: 79, channelId: push.HUAWEI_CHAT_CHANNEL_ID, title: 'Mei', text: 'hello', payload: JSON.stringify(request.extras) })
})

it('has no channel on Android 7', () => {
  push.showIncomingMessageNotification(request, { ...phone, sdk: 24 })
  expect(manager.createChannel).not.toHaveBeenCalled()
  expect(manager.post.mock.calls[0]![0]).not.toHaveProperty('channelId')
})

it('falls back on the push service, and keeps 200 log lines without message texts', () => {
  // With direct posting refused, the result depends on createLocalPush: true when the phone has
  // it, false when it doesn't.
  manager.post.mockImplementation(() => { throw new Error('denied') })
  const createLocalPush = vi.fn()
  expect(push.showIncomingMessageNotification(request, { ...phone, createLocalPush })).toBe(true)
  expect(createLocalPush).toHaveBeenCalledOnce()
  // 201 failures are more than the log holds, so its length shows that surplus lines are dropped.
  for (let i = 0; i < 201; i++)
    expect(push.showIncomingMessageNotification(request, phone)).toBe(false)
  expect(push.readHuaweiPushLogs()).toHaveLength(200)
  expect(push.readHuaweiPushLogs().join()).not.toContain('hello')
})

// Ids wrap at 2147483640, which itself becomes 0. The longer id is beyond the integers that a
// Number holds exactly, so the expected remainder is computed with BigInt; converting the id first
// could change its last digits.
it.each([['2147483640', 0], ['90071992547409931', Number(90071992547409931n % 2147483640n)]])('the notification id of message %s', (id, number) => {
  expect(push.notificationId(id)).toBe(number)
})
