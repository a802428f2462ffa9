/*
 * Runs pending conversations through recording, storage and reconciling, using the app's storage
 * module rather than a mock. Most entries come from announce, which records a message for private
 * chat 5, and merge then combines the stored entries with the rows of a test. Both use the same
 * fixed time, because entries expire by age. The storage is emptied before each test, as an entry
 * left behind would turn later messages into repeats.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { storage } from '@/platform/storage'
import type { DialogRow } from '@/shared/chat'
import {
  hasPendingConversations,
  linkPendingConversation,
  markPendingConversationRead,
  pendingConversationStorageKey,
  reconcilePendingConversations,
  recordPendingConversation,
  removePendingConversationByKey,
} from './pendingConversations'
import { isKeptOnReload } from './persistentKeys'

const context = { uniacid: 1, uid: 7 }
const now = 1_700_000_000_000
const day = 24 * 3600 * 1000

function announce(mid: number | string, more: object = {}, options: object = {}) {
  // The values in more replace the defaults, so a test can change the conversation, while options
  // can move the time of receipt or mark the message as read.
  return recordPendingConversation({ dialogtype: 'normal', dialogid: 5, mid, spct: `text ${mid}`, addtime: 1000, ...more }, context, { now, ...options })
}

function row(fields: Partial<DialogRow>): DialogRow {
  return {
    cid: 5,
    type: 'normal',
    title: 'Mei',
    avatar: '',
    nicknametext: '',
    message: '',
    muted: 0,
    noread: 0,
    istop: 0,
    is_s: 0,
    is_operator: 0,
    addtime: 500,
    dateline: 500,
    datetime: '',
    url: '',
    ...fields,
  }
}

function merge(rows: DialogRow[], options: object = {}) {
  return reconcilePendingConversations(rows, context, { now, ...options })
}

beforeEach(() => {
  // Functions that take no time, such as markPendingConversationRead, use Date.now(). By the real
  // clock the entries would be older than seven days and vanish. Only Date is faked, so real
  // timers still run.
  vi.useFakeTimers({ now, toFake: ['Date'] })
  storage.clear()
})
afterEach(() => { vi.useRealTimers() })

// The long ids would round to the same number, so they count as two only when compared as texts.
// In the row without an order, a1 is new after a2, but the second a2 is found among the stored
// ids.
it.each([
  ['the same message', [120, 120], 1],
  ['an older one', [120, 98], 1],
  ['the same number with a leading zero', [120, '0120'], 1],
  ['numbers too long to be exact', ['90071992547409931', '90071992547409932'], 2],
  ['ids without an order', ['a2', 'a1', 'a2'], 2],
  ['three new ones', [1, 2, 3], 3],
])('counts %s', (_, mids, unread) => {
  // Each call builds on the entry that the previous one stored, so the last result holds the
  // total.
  const results = mids.map(mid => announce(mid))
  expect(results.at(-1)?.entry?.unreadDelta).toBe(unread)
})

it('counts messages that arrive after the conversation was read', () => {
  expect(announce(1, {}, { unread: false }).entry?.row.noread).toBe(0)
  expect(announce(2).entry?.unreadDelta).toBe(1)
  expect(markPendingConversationRead(context, 'normal', 5)).toBe(true)
  // Reading has set the count to 0, so this is 1 and not 2.
  expect(announce(3).entry?.unreadDelta).toBe(1)
})

it('keeps 20 ids for each conversation, and 200 conversations for 7 days', () => {
  for (let mid = 1; mid <= 21; mid++)
    announce(mid)
  // Ids 3 to 22 remain.
  expect(announce(22).entry?.mids).toHaveLength(20)

  // These are 201 conversations besides number 5, each received a millisecond after the one
  // before. The two oldest, 5 and 6, fall out.
  for (let dialogid = 6; dialogid <= 206; dialogid++)
    announce(1, { dialogid }, { now: now + dialogid })
  expect(merge([]).dialogs).toHaveLength(200)
  // The limit is now exactly the time at which conversation 206 was received, so only that one is
  // still young enough.
  expect(merge([], { now: now + 7 * day + 206 }).dialogs).toHaveLength(1)
})

it.each([
  ['a later message id', { last_message_id: 121 }, true],
  ['the message id', { msgid: '120' }, true],
  ['a later time', { addtime: 1001 }, true],
  ['the same time and text', { addtime: 1000, message: ' text  120' }, true],
  ['the same time and another text', { addtime: 1000, message: 'other' }, false],
  ['an earlier time', { addtime: 999, message: 'text 120' }, false],
])('a server row with %s', (_, fields, known) => {
  announce(120)
  const shown = row({ ...fields, noread: 2 })
  // Without authoritative the entry is merged even if the row has its message: two unread of the
  // row plus one of the entry. The title stays that of the row.
  expect(merge([shown]).dialogs[0]).toMatchObject({ message: 'text 120', datetime: '刚刚', title: 'Mei', noread: 3 })
  // The row with the same time and another text acknowledges nothing, since the entry was received
  // 0 ms ago and the list may lag by up to MAX_LIST_LAG.
  expect(merge([shown], { authoritative: true }).acknowledged).toEqual(known ? ['normal5'] : [])
  // The current clock is long past the entry's life, so ask at its own time.
  expect(merge([]).dialogs).toHaveLength(known ? 0 : 1)
})

it('does not count a message again that its row already counts', () => {
  const { entry } = announce(1)
  if (!entry)
    throw new Error('Nothing was recorded')
  const shown = linkPendingConversation(row({ noread: 1 }), entry)
  // The row's count already contains the entry's one message, so 1 - 1 + 1 stays 1.
  expect(merge([], { currentDialogs: [shown], authoritative: true }).dialogs[0]?.noread).toBe(1)
})

it('stays read although the row still holds the unread entry', () => {
  const { entry } = recordPendingConversation({ dialogtype: 'normal', dialogid: 5, mid: 1 }, context)
  if (!entry)
    throw new Error('Nothing was recorded')
  const shown = linkPendingConversation(row({ noread: 0 }), entry)
  markPendingConversationRead(context, 'normal', 5)
  // The stored entry has every id of the linked one, so its count of 0 is used and not the larger
  // of the two.
  expect(reconcilePendingConversations([], context, { currentDialogs: [shown] }).dialogs[0]?.noread).toBe(0)
})

it('sorts conversations that the server does not list by time, below the pinned ones', () => {
  announce(1)
  const rows = [row({ cid: 1, istop: 1 }), row({ cid: 2, addtime: 2000 }), row({ cid: 3 }), row({ cid: 2 }), row({ cid: 0, type: 'wallet_notice' })]
  // Chat 5 has time 1000 and lands between 2000 and 500. The second row of chat 2 is dropped, and
  // rows with equal times keep their order.
  expect(merge(rows).dialogs.map(({ cid }) => cid)).toEqual([1, 2, 5, 3, 0])
})

it('stores the entries of each member, keeps them after a new configuration and ignores invalid ones', () => {
  recordPendingConversation({ dialogtype: 'group', dialogid: 5, mid: 1 }, context)
  expect(hasPendingConversations(context)).toBe(true)
  expect(hasPendingConversations({ uniacid: 1, uid: 8 })).toBe(false)
  const key = pendingConversationStorageKey(context)
  expect(isKeptOnReload(key)).toBe(true)
  expect(removePendingConversationByKey(context, 'group5')).toBe(true)
  expect(hasPendingConversations(context)).toBe(false)

  expect(recordPendingConversation({ dialogtype: 'wallet_notice', dialogid: 0 }, context).entry).toBeNull()
  // Uid 0 gives no storage key, so nothing can be written.
  expect(recordPendingConversation({ dialogtype: 'normal', dialogid: 5 }, { uniacid: 1, uid: 0 }).persisted).toBe(false)
  // The entry itself would be valid; the version alone makes the record count as empty.
  storage.set(key, { version: 2, entries: { normal5: { key: 'normal5', receivedAt: Date.now() } } })
  expect(hasPendingConversations(context)).toBe(false)
})
