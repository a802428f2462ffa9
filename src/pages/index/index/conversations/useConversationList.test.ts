/*
 * Runs the conversation list inside a mounted test page, with the real socket client, event bus
 * and storage, but with a fake clock and a fake server. Requests pile up in `questions` until a
 * test answers or fails them, which lets events arrive before, during or after a fetch. Most tests
 * load some rows, deliver events, advance the clock and then compare the rows, the number of list
 * requests or the stored snapshot. The page's inputs and the socket client are shared by the
 * tests, so their state is reset before each one.
 */
import type { VueWrapper } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defineComponent, ref, shallowRef } from 'vue'
import { core } from '@/core'
import { type OutboxMessage, addToOutbox } from '@/core/outbox'
import { emit, on } from '@/platform/events'
import { request as send } from '@/platform/http'
import { storage } from '@/platform/storage'
import { openTestPage } from '@/platform/testing'
import { ui } from '@/platform/ui'
import { qamsocket, type DialogEvent } from '@/qamsocket'
import { type DialogRow, conversationKey } from '@/shared/chat'
import { useRootStore } from '@/store/root'
import type { DialogsSnapshot } from './types'
import { useConversationList, type Conversations } from './useConversationList'

vi.mock('@/platform/http', () => ({ request: vi.fn(), uploadFile: vi.fn() }))

/**
 * Seconds, as in the rows and messages; the fake clock gets the same moment in milliseconds.
 */
const now = 1_700_000_000

/**
 * A higher id means an older row, so rows listed by id are already sorted by time. The last
 * message has id 10, which makes 11 the first new one.
 */
function row(cid: number, fields: Partial<DialogRow> = {}): DialogRow {
  return { cid, type: 'normal', title: `peer ${cid}`, avatar: '', nicknametext: '', message: 'old', muted: 0, noread: 0, istop: 0, is_s: 0, is_operator: 0, addtime: now - 1000 - cid, dateline: 0, datetime: '', url: '', last_message_id: 10, ...fields }
}

/**
 * Dated now, and so newer than a default row by at least 1000 seconds.
 */
function message(dialogid: number, mid: number, fields: Partial<DialogEvent> = {}): DialogEvent {
  return { type: 'dialog', dialogtype: 'normal', dialogid, mid, spct: `message ${mid}`, title: `peer ${dialogid}`, addtime: now, ...fields }
}

/** Delivers an event through the socket client, which records it first. */
const receive = (event: DialogEvent) => qamsocket.Received({ ...event })

type Answer = (data: unknown) => void
/**
 * In the order of sending. Tests answer the last entry, so a request sent in between would receive
 * the answer instead.
 */
let questions: { url: string, answer: Answer, fail: () => void }[]
let page: VueWrapper | undefined
let list: Conversations

const data = shallowRef({ newfriends: 0, groupapplys: 0, switchs: { mergeContact: false } })
const inited = ref(true)
const listShown = ref(true)
const loadMainData = vi.fn()

/**
 * The composable needs a component around it for its lifecycle. The page renders nothing, because
 * the tests read the returned list directly.
 */
async function open() {
  page = await openTestPage(defineComponent({
    setup() {
      list = useConversationList({ data, inited, listShown, loadMainData })
      return () => null
    },
  }))
}

/**
 * Lets promises and timers that are already due finish without moving the clock on.
 */
const settle = () => vi.advanceTimersByTimeAsync(0)
/**
 * Counts list requests, whether answered or not. Other requests, such as deleting a conversation,
 * are left out.
 */
const requested = () => questions.filter(({ url }) => url.includes('appmaindialogs')).length

async function reply(dialogs: DialogRow[]) {
  questions.at(-1)!.answer({ dialogs })
  await settle()
}

async function openWith(dialogs: DialogRow[]) {
  await open()
  list.fetch()
  await settle()
  await reply(dialogs)
}

/**
 * Gives the order and the unread counts in one string: `normal4:2` is conversation 4 with two
 * unread messages.
 */
const shown = () => list.rows.value.map(row => `${conversationKey(row)}:${row.noread}`).join(' ')
/**
 * The key ends with the id of the member that `beforeEach` signs in.
 */
const kept = () => storage.get<DialogsSnapshot>('velmora_main_page7')

beforeEach(() => {
  // Has to come before the page is mounted, so that its timers and timestamps use the fake clock.
  vi.useFakeTimers({ now: now * 1000 })
  storage.clear()
  questions = []
  // The promise stays open until the test settles it, which is what makes a slow or failing server
  // possible.
  vi.mocked(send).mockImplementation(({ url }) => new Promise((resolve, reject) => {
    questions.push({ url, answer: data => resolve({ status: 200, data, headers: new Headers() }), fail: () => reject({ reason: 'network' }) })
  }))
  core.userinfo = { uid: 7, groupid: 1, avatar: '', token: 't' }
  core.userset = { ...core.userset, remind_voice: 0, remind_vibrate: 0 }
  qamsocket.mutedIds = []
  qamsocket.ChatId = ''
  data.value = { newfriends: 0, groupapplys: 0, switchs: { mergeContact: false } }
  inited.value = listShown.value = true
})

afterEach(() => {
  page?.unmount()
  vi.useRealTimers()
})

// Message 11 comes twice but counts once, so conversation 4 ends at 2. Pinned conversation 2 goes
// to the very top, while 6, 5 and 4 line up below the pinned rows, newest first.
it('moves a conversation below the pinned ones and counts the unread messages', async () => {
  await openWith([row(1, { istop: 1 }), row(2, { istop: 1 }), row(3), row(4), row(5, { muted: 1 })])
  receive(message(4, 11))
  receive(message(4, 11))
  receive(message(4, 12))
  expect(shown()).toBe('normal1:0 normal2:0 normal4:2 normal3:0 normal5:0')
  receive(message(5, 13))
  receive(message(2, 14))
  receive(message(6, 15, { dialogtype: 'group', nickname: 'Mei' }))
  expect(shown()).toBe('normal2:1 normal1:0 group6:1 normal5:1 normal4:2 normal3:0')
  expect(list.rows.value[2]).toMatchObject({ title: 'peer 6', message: 'message 15', nicknametext: 'Mei：' })
  await settle()
  // 1 for conversation 2, 1 for the group and 2 for conversation 4. The muted conversation 5 adds
  // nothing.
  expect(useRootStore().newMsg).toBe(4)
})

it('counts nothing for the open conversation, even if the server still does', async () => {
  await openWith([row(1), row(2)])
  qamsocket.ChatId = 'normal2'
  receive(message(2, 11))
  expect(shown()).toBe('normal1:0 normal2:0')
  await vi.advanceTimersByTimeAsync(800)
  // The server hasn't heard yet that the message was read and reports 1, which must not bring the
  // count back.
  await reply([row(2, { noread: 1, last_message_id: 11, addtime: now }), row(1)])
  expect(shown()).toBe('normal2:0 normal1:0')
})

it('sends one request after a burst of messages, and none once the server has confirmed them', async () => {
  await openWith([row(1)])
  for (const mid of [11, 12, 13]) {
    receive(message(1, mid))
    await vi.advanceTimersByTimeAsync(300)
  }
  // The messages came at 0, 300 and 600 ms, and it is now 900 ms. Each one restarted the delay of
  // 800 ms, so the only request so far is the first fetch.
  expect(requested()).toBe(1)
  await vi.advanceTimersByTimeAsync(500)
  expect(requested()).toBe(2)
  await reply([row(1, { noread: 3, last_message_id: 13 })])
  expect(shown()).toBe('normal1:3')
  await vi.advanceTimersByTimeAsync(5000)
  // Five more seconds give a second look the chance to send a request, which it must not do once
  // the list includes message 13.
  expect(requested()).toBe(2)
})

/** As from a server that doesn't tell the ids of messages. */
const longList = () => Array.from({ length: 1000 }, (_, n) => row(n + 1, { last_message_id: undefined }))
const top = () => list.rows.value.slice(0, 2).map(({ cid, noread, message }) => [cid, noread, message])

// A list of 1000 rows is just long enough to count as long. Messages in conversations that the
// server has already listed are then settled from the socket alone.
it('fetches a long list only a minute after messages in its conversations, and then follows the server', async () => {
  await openWith(longList())
  for (const event of [message(500, 11), message(900, 12), message(500, 13), message(500, 13)]) {
    receive(event)
    await vi.advanceTimersByTimeAsync(10_000)
  }
  expect([requested(), top()]).toEqual([1, [[500, 2, 'message 13'], [900, 1, 'message 12']]])
  // The settled messages are no longer pending, so the snapshot must contain them: 2, not 0.
  expect(kept()?.dialogs[0]).toMatchObject({ cid: 500, noread: 2 })
  emit('SRcanclechat', { dialogtype: 'normal', dialogid: 500, mid: 13, spct: 'recalled' })
  // Message 9 isn't the last one of conversation 900, so its preview stays.
  emit('SRcanclechat', { dialogtype: 'normal', dialogid: 900, mid: 9, spct: 'recalled' })
  await settle()
  expect([requested(), top()]).toEqual([1, [[500, 2, 'recalled'], [900, 1, 'message 12']]])

  // The minute began when the first burst was settled, after 0.8 seconds. Forty seconds have
  // passed, and 21 more reach 61.
  await vi.advanceTimersByTimeAsync(21_000)
  expect(requested()).toBe(2)
  // The server leaves out the recalled message. Its count of 1 and its older text must win over
  // the 2 that the socket had counted.
  await reply([row(500, { noread: 1, message: 'message 11', addtime: now, last_message_id: undefined }), ...longList()])
  expect(top()).toEqual([[500, 1, 'message 11'], [1, 0, 'old']])
})

it('fetches a long list at once for a new conversation, and keeps its row until the server has it', async () => {
  await openWith(longList())
  receive(message(2000, 11))
  await vi.advanceTimersByTimeAsync(800)
  expect(requested()).toBe(2)
  // Arrives while the request is running. The reply knows neither this message nor conversation
  // 2000, and both must survive it, the newer one on top.
  receive(message(500, 12))
  await vi.advanceTimersByTimeAsync(2000)
  await reply(longList())
  expect(top()).toEqual([[500, 1, 'message 12'], [2000, 1, 'message 11']])
})

// A message during a fetch may or may not be part of the reply, and the result must be 1 either
// way. The last case makes the storage throw, so the message can't be recorded there.
it.each([
  ['included in the fetched rows', row(1, { noread: 1, last_message_id: 11, addtime: now }), 1],
  ['missing in the fetched rows', row(1), 1],
  ['not stored on the phone', row(1, { noread: 1, last_message_id: 11 }), 1, true],
])('counts a message once that arrived during a fetch: %s', async (_, fetched, noread, full = false) => {
  await openWith([row(0), row(1)])
  list.refresh()
  await settle()
  if (full)
    vi.spyOn(storage, 'set').mockImplementation(() => { throw new Error('full') })
  receive(message(1, 11))
  // While a fetch is running, events wait for its outcome and the rows stay as they are.
  expect(shown()).toBe('normal0:0 normal1:0')
  vi.restoreAllMocks()
  await reply([row(0), fetched])
  expect(list.rows.value.find(({ cid }) => cid === 1)?.noread).toBe(noread)
})

// The row already includes everything up to message 12. Of the three messages just 13 is new, so 2
// becomes 3.
it('doesn’t count a message again that arrives after the list that includes it', async () => {
  await openWith([row(1, { noread: 2, last_message_id: 12 }), row(2)])
  receive(message(1, 11))
  receive(message(1, 12))
  receive(message(1, 13))
  expect(shown()).toBe('normal1:3 normal2:0')
})

it('applies events that arrived during a failed fetch, and retries', async () => {
  await openWith([row(1), row(2), row(3)])
  list.refresh()
  await settle()
  receive(message(3, 11))
  qamsocket.Received({ type: 'rmdialog', ctypeid: 'normal1' })
  expect(shown()).toBe('normal1:0 normal2:0 normal3:0')
  questions.at(-1)!.fail()
  await settle()
  // The queued message and the queued removal both take effect although no list has arrived.
  expect(shown()).toBe('normal3:1 normal2:0')
  expect([list.loading.value, list.failed.value]).toEqual([false, true])
  await vi.advanceTimersByTimeAsync(5000)
  await reply([row(3, { noread: 1, last_message_id: 11 })])
  await vi.advanceTimersByTimeAsync(5000)
  // The three requests are the first fetch, the failed refresh and one retry. After the retry
  // succeeds, five more seconds bring no other.
  expect([requested(), list.failed.value, shown()]).toEqual([3, false, 'normal3:1'])
})

it('keeps changes that the member made during a fetch', async () => {
  await openWith([row(1), row(2), row(3)])
  list.refresh()
  await settle()
  emit('DialogPost', { cid: 3, type: 'normal', spct: 'mine', avatar: '', title: '', raw: { id: 12 } })
  emit('setMuted', { chatId: 'normal2', muted: 1 })
  emit('DialogRead', { type: 'normal', cid: 1, lastmid: 10 })
  // This reply was prepared without the member's changes. Conversation 3 keeps the sent text and
  // moves up, 1 stays read up to message 10, and 2 stays muted but takes over the unread count.
  await reply([row(1, { noread: 1 }), row(2, { noread: 1 }), row(3)])
  expect(list.rows.value.map(({ cid, message, muted, noread }) => [cid, message, muted, noread])).toEqual([[3, 'mine', 0, 0], [1, 'old', 0, 0], [2, 'old', 1, 1]])
  expect(qamsocket.mutedIds).toEqual(['normal2'])
})

it('shows the author of the last message of an open group', async () => {
  await openWith([])
  const post = { cid: 5, type: 'group', spct: '[图片]', avatar: '', title: '' }
  emit('DialogPost', { ...post, raw: { uid: 3, nickname: 'Mei' } })
  expect(list.rows.value[0]?.nicknametext).toBe('Mei：')
  // Without a raw message there is no author to name, so the post counts as the member's own.
  emit('DialogPost', post)
  expect(list.rows.value[0]?.nicknametext).toBe('我：')
})

it('restores the rows of this member at the next start, and never those of another one', async () => {
  // The second message is a card whose JSON is longer than 80 characters. It must be formatted
  // before it is cut, or the stored preview would be a piece of JSON.
  await openWith([...Array.from({ length: 250 }, (_, n) => row(n + 1, { message: n === 1 ? `{"type":"operator_invite","name":"${'长'.repeat(100)}"}` : '长'.repeat(100), noread: 1 }))])
  expect(kept()).toMatchObject({ v: 2, newfriends: 0 })
  expect(kept()?.dialogs).toHaveLength(200)
  expect(kept()?.dialogs[0]?.message).toHaveLength(80)
  expect(kept()?.dialogs[1]?.message).toBe('[运营师服务邀请]')

  list.refresh()
  await settle()
  // Held on to, since the answer is to come after the member has changed.
  const late = questions.at(-1)!
  page?.unmount()
  core.userinfo = { ...core.userinfo, uid: 8 }
  await open()
  expect(list.restore()).toBeUndefined()
  // Belongs to member 7. It must not reach the rows, the badge, the muted conversations or the
  // snapshot of member 8.
  late.answer({ dialogs: [row(1, { muted: 1 })] })
  await vi.advanceTimersByTimeAsync(2000)
  expect([shown(), useRootStore().newMsg, qamsocket.mutedIds, storage.get('velmora_main_page8')]).toEqual(['', 0, [], undefined])

  page?.unmount()
  core.userinfo = { ...core.userinfo, uid: 7 }
  await open()
  expect(list.restore()).toMatchObject({ newfriends: 0 })
  expect(list.rows.value).toHaveLength(200)
})

// The snapshot stores 2, without the pending message, which is kept separately. Restoring adds it
// once and gives 3; storing the sum would give 4.
it('counts an unconfirmed message once after a restart', async () => {
  await openWith([row(1, { noread: 2 })])
  receive(message(1, 11))
  await vi.advanceTimersByTimeAsync(1000)
  page?.unmount()
  await open()
  list.restore()
  expect(shown()).toBe('normal1:3')
})

// Right after the first fetch, a connection brings nothing new. After three seconds, or after a
// loss, messages may have slipped past the socket, so the list is fetched again.
it.each([
  ['not after the connection at the start', 0, false, 1],
  ['if that took long', 3000, false, 2],
  ['whenever the connection was lost, since another tab may have received the messages', 0, true, 2],
])('reloads after the socket has connected: %s', async (_, age, wasLost, requests) => {
  await openWith([row(1)])
  await vi.advanceTimersByTimeAsync(age)
  if (wasLost)
    emit('QamSocketDisconnect', { code: 1006, reason: '' })
  emit('QamSocketConnect', { fromId: '' })
  await settle()
  expect(requested()).toBe(requests)
})

// Reading up to message 12 clears the row only if 12 is known to be its last message. With 13, or
// without an id, the phone can't tell how many remain, so the 3 stays until the server answers.
it.each([
  ['clears the count', 12, 12, 0, 1],
  ['asks the server if another message came later', 13, 12, 3, 2],
  ['asks the server if it names no ids', undefined, 12, 3, 2],
])('%s after another tab has read the conversation', async (_, last_message_id, lastmid, noread, requests) => {
  await openWith([row(1, { noread: 3, last_message_id }), row(2, { noread: 1 })])
  emit('DialogRead', { type: 'normal', cid: 1, lastmid })
  expect(shown()).toBe(`normal1:${noread} normal2:1`)
  // The request waits this long so that the server can first store what the other tab has read.
  await vi.advanceTimersByTimeAsync(800)
  expect(requested()).toBe(requests)
})

it('stores half of the rows if the storage is full', async () => {
  await open()
  const save = vi.spyOn(storage, 'save').mockRejectedValueOnce(new Error('full'))
  list.fetch()
  await reply(Array.from({ length: 9 }, (_, n) => row(n + 1)))
  // Forgets the saves made so far, so that the check below sees just the two attempts after the
  // post.
  save.mockClear().mockRejectedValueOnce(new Error('full'))
  emit('DialogPost', { cid: 1, type: 'normal', spct: 'x', avatar: '', title: '' })
  await settle()
  // Half of nine rows, rounded down, is four.
  expect(save.mock.calls.map(([, value]) => (value as DialogsSnapshot).dialogs.length)).toEqual([9, 4])
})

it('refreshes after a chat as soon as the list is visible', async () => {
  await openWith([row(1)])
  listShown.value = false
  emit('DialogListNeedRefresh', { cid: 1, type: 'normal' })
  await settle()
  // The chat has closed while the list is hidden. The refresh is remembered, not sent.
  expect(requested()).toBe(1)
  listShown.value = true
  await settle()
  expect(requested()).toBe(2)
})

it('counts friend requests in the badge of the tab that shows them', async () => {
  const badges: Record<string, number | undefined> = {}
  const stop = on('setFootNavBadge', ({ id, badgeNum }) => { badges[id] = badgeNum })
  await openWith([row(1, { noread: 150 }), row(2, { muted: 1, noread: 5 })])
  emit('SRmakefriend', { type: 'makefriend', uid: 3, nickname: 'Mei' })
  emit('SRmakefriend', { type: 'makefriend', uid: 3, nickname: 'Mei' })
  emit('groupApply', { uid: 3 })
  await settle()
  // The muted conversation's 5 are left out, and two requests from the same person count as two.
  // The group decision finds a count of 0, which must not turn negative.
  expect(badges).toEqual({ dialogs: 150, contacts: 2, mine: 0 })
  data.value = { ...data.value, switchs: { mergeContact: true } }
  await settle()
  // With the contacts in the same tab, the 2 friend requests are added to the 150 messages.
  expect(badges.dialogs).toBe(152)
  emit('PEviewfriend', { total: 3 })
  await settle()
  stop()
  // Three requests are reported as seen although only two were counted, and the result stops at 0.
  expect(badges).toEqual({ dialogs: 150, contacts: 0, mine: 0 })
})

/** Also waits until the next question can be shown. */
async function confirm() {
  ui.modal!.settle({ confirmed: true, text: '' })
  await vi.advanceTimersByTimeAsync(300)
}

// The menu belongs to the conversation's key, not to a position. Message 12 moves conversation 2
// to the top while its menu is open, and it is still the one deleted.
it('deletes the selected conversation, even if its row has moved', async () => {
  await openWith([row(1), row(2)])
  list.menu.open('normal2')
  receive(message(1, 11))
  receive(message(2, 12))
  list.menu.remove(list.menu.row.value!)
  await settle()
  await confirm()
  questions.at(-1)!.answer({ type: 'success', message: '' })
  await settle()
  expect(questions.at(-1)!.url).toContain('dialog.rmdialog')
  expect(shown()).toBe('normal1:1')
})

it('closes the menu of a removed conversation', async () => {
  await openWith([row(1), row(2)])
  list.menu.open('normal2')
  emit('SRrmdialog', { ctypeid: 'normal2' })
  expect(list.menu.row.value).toBeUndefined()
  await settle()
  // The message brings the conversation back into the list. Its menu must not reopen just because
  // a row with the same key exists again.
  receive(message(2, 11))
  expect(list.menu.row.value).toBeUndefined()
})

it('pins a conversation after the server has accepted it', async () => {
  await openWith([row(1), row(2)])
  list.menu.open('normal2')
  list.menu.togglePin(list.menu.row.value!)
  await settle()
  questions.at(-1)!.answer({ type: 'error', message: '不行' })
  await settle()
  // After a refusal the row stays unpinned and the menu stays open, so the member can try again.
  expect([ui.toast?.text, list.menu.row.value?.istop]).toEqual(['不行', 0])
  list.menu.togglePin(list.menu.row.value!)
  await settle()
  questions.at(-1)!.answer({ type: 'success', message: '' })
  await settle()
  // The row is marked as pinned but keeps its place, and the list is requested again.
  expect([list.menu.row.value, list.rows.value[1]?.istop, requested()]).toEqual([undefined, 1, 2])
})

async function refuse() {
  questions.at(-1)!.answer({ type: 'error', message: '群组不存在' })
  await settle()
}

async function removeInVain(row: DialogRow) {
  // Not awaited, because it can't finish before the steps below have answered it.
  void list.menu.remove(row)
  await settle()
  await confirm()
  await refuse()
}

// The server has never had this conversation; the row exists because of the message in the outbox.
// A refused deletion therefore still has to remove it.
it.each([
  ['the server removes it', () => emit('SRrmdialog', { ctypeid: 'group2' })],
  ['the member deletes it', removeInVain],
  ['the member leaves it', async (row: DialogRow) => {
    void list.menu.leave(row)
    await settle()
    // Answers the request for the group's details. Without a group, `leaveGroup` gives false, and
    // a confirmation and a second refused request follow.
    await refuse()
    await confirm()
    await refuse()
  }],
])('has a row for a group of which only a failed message is left, until %s', async (_, end) => {
  await openWith([row(1)])
  addToOutbox({ id: 'temp1', uid: core.userinfo.uid, place: { type: 'group', cid: 2 }, writtenAt: 1, failed: true, stopped: true } as unknown as OutboxMessage)
  await settle()
  expect(list.rows.value.map(conversationKey)).toEqual(['group2', 'normal1'])
  await end(list.rows.value[0]!)
  await settle()
  expect(list.rows.value.map(conversationKey)).toEqual(['normal1'])
})

// The counterpart to the group above: this row came from the server, so a refusal leaves it in the
// list and shows the server's message.
it('keeps a conversation that the server has and refuses to delete', async () => {
  await openWith([row(1)])
  await removeInVain(list.rows.value[0]!)
  expect([shown(), ui.toast?.text]).toEqual(['normal1:0', '群组不存在'])
})

it.each([
  ['while the app runs', true],
  ['while the socket was away', false],
])('shows that the last message was recalled %s, also if the server names no ids', async (_, isTold) => {
  await openWith([row(1, { last_message_id: undefined })])
  receive(message(1, 11))
  // Answers the latest request. If that has been answered already, a second answer has no effect.
  const recalled = () => reply([row(1, { last_message_id: undefined, addtime: now, noread: 1, message: 'peer 1 撤回了一条消息' })])
  if (isTold) {
    emit('SRcanclechat', { dialogtype: 'normal', dialogid: 1, mid: 11, spct: '' })
  }
  else {
    await vi.advanceTimersByTimeAsync(800)
    await recalled()
    // Leaves time for a further request, whose answer follows below.
    await vi.advanceTimersByTimeAsync(3000)
  }
  await settle()
  await recalled()
  // The server's text replaces the message from the socket, and the count is 1, not 2.
  expect(list.rows.value).toMatchObject([{ message: 'peer 1 撤回了一条消息', noread: 1 }])
})

// Without ids, the time is what links the queued messages to the fetched row. All three carry the
// same second as the row, so its count of 3 must not grow to 6.
it('counts messages of one second only once if they arrive during a fetch that names no ids', async () => {
  await openWith([row(1, { last_message_id: undefined })])
  void list.refresh()
  await settle()
  for (const mid of [11, 12, 13])
    receive(message(1, mid))
  await reply([row(1, { last_message_id: undefined, addtime: now, noread: 3, message: 'message 13' })])
  expect(list.rows.value).toMatchObject([{ message: 'message 13', noread: 3 }])
})
