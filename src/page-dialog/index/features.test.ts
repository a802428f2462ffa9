/*
 * Runs the whole conversation composable in a test page, with only the request functions replaced.
 * A test puts its replies into `replies` by route, calls `open`, and then drives the page through
 * events, timers or the composable's own methods. The assertions read the state that results, as
 * the page renders nothing.
 */
import { flushPromises, type VueWrapper } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { get } from '@/core/requests'
import { initialState, state } from '@/core/state'
import { emit } from '@/platform/events'
import { goBack } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { openTestPage } from '@/platform/testing'
import { ui } from '@/platform/ui'
import type { ChatMessage } from '@/shared/chat'
import { type Conversation, useConversation } from './conversation/useConversation'

// Vitest moves this call above the imports, so the modules that load the conversation already get
// the mocks.
vi.mock('@/core/requests', () => ({ ask: vi.fn(), get: vi.fn(), post: vi.fn(), request: vi.fn(), serve: vi.fn() }))

const group = { id: 5, uid: 9, notice: '', noticedate: 1, description_img: '' }
let replies: Record<string, unknown>
let conversation: Conversation
let app: VueWrapper

/**
 * Closes the page of an earlier call first. Storage is left alone, so a second call within a test
 * shows what the page remembers.
 */
async function open() {
  app?.unmount()
  app = await openTestPage({ setup: () => { conversation = useConversation() }, render: () => null }, { cid: 5, type: 'group' }, { path: 'page-dialog/index' })
  await flushPromises()
}

const dialog = (more: object) => ({ title: 'Hikers', messages: [], group, canpost: true, ...more })

beforeEach(() => {
  replies = {}
  // A function in `replies` gets the request's data and can answer by it. A route without an entry
  // resolves to undefined.
  vi.mocked(get).mockReset().mockImplementation(async (route, data = {}) => {
    const reply = replies[route]
    return (typeof reply === 'function' ? reply(data) : reply) as never
  })
  storage.clear()
  // With `inited` set, the page starts while it loads instead of waiting for `CoreInited`.
  Object.assign(state, initialState(), { inited: true, userinfo: { ...initialState().userinfo, uid: 1 } })
})

// The page closes before the real timers return, so that an interval it clears is still one of the
// faked ones.
afterEach(() => {
  app.unmount()
  vi.useRealTimers()
})

it('disables the input when the mute schedule starts, and enables it when it ends', async () => {
  // The schedule counts minutes of the day: 1320 / 60 is 22:00, so the page opens one minute
  // before the mute. `setTimeout` stays real.
  vi.useFakeTimers({ now: new Date(2025, 2, 6, 21, 59), toFake: ['Date', 'setInterval', 'clearInterval'] })
  replies.dialog = dialog({ mute_schedule: { enabled: 1, start: 1320, end: 1321 } })
  replies['dialog/index'] = { canpost: true, cantpostText: '' }
  await open()
  const { chat } = conversation
  expect(chat.data.canpost).toBe(true)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(chat.data).toMatchObject({ canpost: false, cantpostText: '22:00-22:01 全体禁言中' })
  // The end is exclusive: at 22:01, minute 1321, writing is possible again.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(chat.data.canpost).toBe(true)

  // A mute that doesn't come from the schedule has to survive its next check.
  Object.assign(chat.data, { canpost: false, cantpostText: '当前状态：永久禁言中' })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(chat.data.canpost).toBe(false)
})

it('shows a group notice once a day, and again when its text changes', async () => {
  const popsUp = async () => {
    await open()
    return conversation.chat.showmodal === 'groupnotice'
  }
  replies.dialog = dialog({ group: { ...group, notice: 'on Saturday' } })
  // The elements are evaluated in order, so the second opening finds the notice already shown.
  expect([await popsUp(), await popsUp()]).toEqual([true, false])

  const changed = { ...group, notice: 'on Sunday', noticedate: 2 }
  replies['dialog/index'] = { group: changed }
  replies.dialog = dialog({ group: changed })
  emit('SRchangeNotice', { groupId: 5, noticeText: 'on Sunday' })
  await flushPromises()
  // Showing the changed notice in the open page counts as well, so opening the page again stays
  // quiet.
  expect([conversation.chat.showmodal, await popsUp()]).toEqual(['groupnotice', false])

  // This reply lacks the notice, so the text has to come from the event, while the other fields of
  // the group are kept.
  replies['dialog/index'] = { group: { id: 5 } }
  emit('SRchangeNotice', { groupId: 5, noticeText: 'on Monday' })
  await flushPromises()
  expect(conversation.chat).toMatchObject({ showmodal: 'groupnotice', data: { group: { ...changed, notice: 'on Monday' } } })
})

it('keeps messages selected that could not be deleted, and ends the selection with the back button', async () => {
  const now = Math.floor(Date.now() / 1000)
  const message = (id: number, addtime: number) => ({ id, uid: 1, gid: 5, highmode: 1, message: `<p>${id}</p>`, status: 1, addtime, special: { type: 'normal', value: '' } }) as ChatMessage
  replies.dialog = dialog({ messages: [message(1, 1), message(2, 2), message(3, now)] })
  // The server refuses message 2 only, which therefore has to stay in the list and selected.
  replies['dialog/cancelchat'] = ({ mid }: { mid: number }) => ({ type: mid === 2 ? 'error' : 'success', message: '' })
  await open()
  const { chat, multiSelect, doEnterMultiSelect, toggleSelectMessage, doMultiDelete } = conversation
  const [first, second, third] = chat.data.messages
  doEnterMultiSelect(first!)
  toggleSelectMessage(second!)
  toggleSelectMessage(third!)
  // A history loaded from here on lacks message 1 and still has message 3 as a normal one.
  replies.dialog = dialog({ messages: [message(2, 2), message(3, now)] })
  // Not awaited, because it goes on only after the sheet is answered below. Of the three messages
  // only the one written just now can be recalled for everyone.
  void doMultiDelete()
  expect(ui.sheet?.items).toEqual(['为所有人撤回 (1 条)', '从当前会话删除 (3 条)'])
  ui.sheet?.settle(1)
  await flushPromises()
  expect(chat.data.messages.map(({ id, special }) => [id, special.type])).toEqual([[2, 'normal'], [3, 'revoked']])
  expect(multiSelect).toMatchObject({ active: true, selectedIds: [2], deleting: false })
  await goBack()
  expect(multiSelect.active).toBe(false)
})
