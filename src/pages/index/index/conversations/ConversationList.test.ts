/*
 * Tests the conversation list as a member uses it, with the real composable and component mounted
 * together. `open` mounts the page and exposes the composable as `list`, so a test can replace
 * rows or open a menu directly and then look at the rendered page. Requests, navigation and timers
 * are replaced, so nothing leaves the test and time passes only when a test advances it.
 */
import type { VueWrapper } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defineComponent, h, nextTick, ref } from 'vue'
import { core } from '@/core'
import { draftKey } from '@/core/conversationCache'
import { type OutboxMessage, addToOutbox } from '@/core/outbox'
import { request } from '@/platform/http'
import { storage } from '@/platform/storage'
import { openTestPage } from '@/platform/testing'
import type { DialogRow } from '@/shared/chat'
import { now } from '@/utils/now'
import ConversationList from './ConversationList.vue'
import ConversationRow from './ConversationRow.vue'
import { useConversationList, type Conversations } from './useConversationList'
import { ROW_HEIGHT } from './useRowWindow'

// The promise never settles, so a change that is being saved stays in that state for as long as a
// test looks at it.
vi.mock('@/platform/http', () => ({ request: vi.fn(() => new Promise(() => {})), uploadFile: vi.fn() }))

let page: VueWrapper
let list: Conversations
const opened = vi.fn()

const row = (cid: number, type = 'normal', istop = 0) => ({ cid, type, istop, title: `peer ${cid}`, message: '', url: `chat/${cid}`, addtime: 1 }) as DialogRow

/**
 * The composable is created within `setup`, so it belongs to the component and ends when the page
 * is unmounted.
 */
async function open(rows: DialogRow[]) {
  page = await openTestPage(defineComponent({
    setup() {
      const data = ref({ newfriends: 0, groupapplys: 0, switchs: {} })
      list = useConversationList({ data, inited: ref(false), listShown: ref(true), loadMainData: () => {} })
      list.rows.value = rows
      return () => h(ConversationList, { conversations: list })
    },
  }))
  await nextTick()
}

/**
 * Events go to the first row. Only `x` varies, so a movement is its distance from 100.
 */
const finger = (type: string, x = 100) => page.find('[data-key]').trigger(type, { clientX: x, clientY: 50, button: 0, isPrimary: true })
const menu = () => page.findAll('[role=dialog] button').map(button => button.text())

beforeEach(() => {
  // Must come before the page is opened, so that the timers it starts are the fake ones.
  vi.useFakeTimers()
  vi.spyOn(core, 'navito').mockImplementation(opened)
  opened.mockClear()
})

afterEach(() => {
  page.unmount()
  vi.useRealTimers()
})

// The columns are the duration in ms, the final x, whether the menu opens and whether the
// conversation opens. A press of 900 ms is too short for a hold but too long for a tap. Moving by
// 32 px (100 to 132) still counts as a hold, 33 px doesn't.
it.each([
  ['a tap opens the conversation', 100, 100, false, true],
  ['a long tap does nothing', 900, 100, false, false],
  ['a hold opens the menu', 1000, 100, true, false],
  ['a hold may move a little', 1000, 132, true, false],
  ['a drag isn’t a hold', 1000, 133, false, false],
])('%s', async (_, duration, x, held, taps) => {
  await open([row(1)])
  await finger('pointerdown')
  await finger('pointermove', x)
  vi.advanceTimersByTime(duration)
  await finger('pointerup', x)
  // The click follows in every case, so the list itself has to ignore it after a long press or a
  // drag.
  await finger('click', x)
  expect([menu().length > 1, opened.mock.calls]).toEqual([held, taps ? [['chat/1', { title: 'peer 1' }]] : []])
})

it.each([
  ['normal', 0, ['删除', '置顶', '取 消']],
  ['group', 1, ['删除', '取消置顶', '退出该群聊', '取 消']],
  ['wallet_notice', 0, ['置顶', '取 消']],
])('the menu of a %s row', async (type, istop, items) => {
  await open([row(5, type, istop)])
  // A row's key is its type followed by its `cid`, such as `group5`.
  list.menu.open(`${type}5`)
  await nextTick()
  expect(menu()).toEqual(items)
})

it('updates the time of the messages at midnight', async () => {
  // `addtime` is in seconds, `now` in milliseconds.
  await open([{ ...row(1), addtime: Math.floor(now.value / 1000) }])
  now.value += 24 * 3600 * 1000
  await nextTick()
  expect(page.find('time').text()).toBe('昨天')
})

it('shows texts for cards and drafts, and renders a row again only when it has changed', async () => {
  // The draft has to be stored before the page opens, since the first previews are compared right
  // away.
  core.cachesetsync(draftKey('normal', 2), '晚点说')
  // Returns new objects on each call, like a fresh answer from the server. Rows that are equal but
  // not identical are what the comparison below needs.
  const fetched = () => [{ ...row(1), message: '{"type":"proxy_pay_order"}' }, { ...row(2), message: '在吗' }, { ...row(3), message: '[红包]新年好' }]
  await open(fetched())
  const previews = () => page.findAll('.preview').map(preview => preview.text())
  expect(previews()).toEqual(['[待付款订单]', '[草稿] 在吗', '【Orvane红包】"新年好"'])
  expect(page.findAll('.preview')[2]?.classes()).toContain('red')

  const records = () => page.findAllComponents(ConversationRow).map(drawn => drawn.props('row'))
  const before = records()
  const [first, second, third] = fetched()
  list.rows.value = [first!, { ...second!, noread: 1 }, third!]
  await nextTick()
  // Compares identity: the first and third rows must keep their old record although new objects
  // came in, and only the second, with its changed `noread`, gets another.
  expect(records().map((record, at) => record === before[at])).toEqual([true, false, true])
})

it('renders only rows near the screen, and stays within a list that gets shorter', async () => {
  const rows = Array.from({ length: 1000 }, (_, n) => row(n + 1))
  await open(rows)
  const drawn = () => page.findAll('[data-key]').map(row => Number(row.attributes('data-key')?.replace('normal', '')))
  const firstScreen = Math.ceil(innerHeight / ROW_HEIGHT)
  // At first only the rows that fit on the screen are drawn; further ones follow once time passes.
  expect(drawn()).toEqual(rows.slice(0, firstScreen).map(({ cid }) => cid))
  await vi.advanceTimersByTimeAsync(1000)
  expect(drawn().length).toBeGreaterThan(firstScreen + 10)

  const scrolledOut = 500 * ROW_HEIGHT + 30
  // Simulates scrolling by placing the top of the rows 500 rows and 30 px above the screen.
  vi.spyOn(page.find('.rows').element, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, -scrolledOut, 390, 1000 * ROW_HEIGHT))
  await page.find('.overflow-y-auto').trigger('scroll')
  // Row 500 ends 30 px above the screen, so this shows that rows are also drawn beyond the upper
  // edge.
  expect(drawn()).toContain(500)
  expect(drawn().length).toBeLessThan(50)
  // The padding takes the place of the rows left out above. If row 491 were drawn first, it would
  // be 490 rows high.
  expect(page.find<HTMLElement>('.rows').element.style.paddingTop).toBe(`${(drawn()[0]! - 1) * ROW_HEIGHT}px`)

  // The mocked position still lies 500 rows down, far past the new end, yet the last row has to be
  // drawn.
  list.rows.value = rows.slice(0, 40)
  await nextTick()
  expect(drawn()).toContain(40)
})

it('shows that a change is being saved, and sends it once', async () => {
  await open([row(1)])
  list.menu.open('normal1')
  await nextTick()
  const pin = page.findAll('[role=dialog] button').find(button => button.text() === '置顶')!
  await pin.trigger('click')
  // The second click comes while the first request is still pending, and must not send another.
  await pin.trigger('click')
  expect(request).toHaveBeenCalledOnce()
  expect(page.find('[data-key]').attributes('aria-busy')).toBe('true')
})

it.each([
  ['until the server names a later message, whatever the phone\'s clock says', { last_message_id: 5, addtime: 9 }, true],
  ['not behind a later message', { last_message_id: 6, addtime: 1 }, false],
  ['by the time on a server that names no messages', { addtime: 1 }, true],
  ['not behind a later time, in milliseconds', { addtime: Date.now() }, false],
])('shows that a message has failed: %s', async (_, last, isShown) => {
  // The message was written at 2000 ms, after message 5. With `last_message_id` 5 it is shown even
  // though `addtime` 9, in seconds, is later; with 6 it is hidden. Without an id the times decide,
  // and 1 s is before 2000 ms.
  addToOutbox({ id: 'temp1', uid: core.userinfo.uid, place: { type: 'normal', cid: 1 }, row: { message: 'no', special: {} }, writtenAt: 2000, after: 5, stopped: true } as unknown as OutboxMessage)
  await open([{ ...row(1), ...last }])
  expect(page.text().includes('[发送失败]')).toBe(isShown)
  storage.clear()
})
