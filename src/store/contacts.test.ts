/*
 * Tests the friends store against a mocked server whose replies each test releases by hand. A
 * refresh adds an entry to `requests`; the test then answers it or lets it fail, and waits until
 * the store has handled that. Storage outlives startApp(), so calling it again acts as a restart
 * of the app.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { CallFailed } from '@/core/callFailed'
import { ask } from '@/core/requests'
import { state } from '@/core/state'
import { storage } from '@/platform/storage'
import { accountChanged } from './accountChange'
import { useContactsStore } from './contacts'

vi.mock('@/core/requests', () => ({ ask: vi.fn() }))

type Answer = (reply: unknown) => void
let requests: { data: unknown, answer: Answer, fail: () => void }[]
let contacts: ReturnType<typeof useContactsStore>

const row = (u: number) => ({ u, l: 'A', r: `friend ${u}`, a: '' })
const whole = (ver: number, ...uids: number[]) => ({ ok: true, mode: 'snapshot', ver, digest: `d${ver}`, total: uids.length, rows: uids.map(row) })
const shown = () => contacts.groups.flatMap(({ list }) => list.map(({ fuid }) => fuid))
/**
 * A timer runs after all promise callbacks that are already due, so the store has finished its
 * steps by then.
 */
const settle = () => new Promise(resolve => setTimeout(resolve))

async function reply(answer: unknown) {
  requests.at(-1)!.answer(answer)
  await settle()
}

function signIn(uid: number) {
  state.userinfo = { uid, groupid: 1, avatar: '', token: 't' }
  accountChanged(uid)
}

function startApp() {
  setActivePinia(createPinia())
  contacts = useContactsStore()
}

beforeEach(() => {
  requests = []
  storage.clear()
  // The promise stays open until a test calls `answer` or `fail`, which lets other calls happen
  // while a request is running.
  vi.mocked(ask).mockReset().mockImplementation((_, data) => new Promise((answer, reject) => {
    requests.push({ data, answer: answer as Answer, fail: () => reject(new CallFailed('network')) })
  }))
  // Comes before startApp(), because the store reads the uid when it is created.
  signIn(7)
  startApp()
})

it('shows the stored list at once and requests only the changes', async () => {
  void contacts.refresh()
  await settle()
  expect(contacts.missing).toBe(true)
  await reply(whole(3, 1, 2))
  expect(contacts.missing).toBe(false)

  startApp()
  void contacts.refresh()
  await settle()
  expect(shown()).toEqual([1, 2])
  expect(requests[1]?.data).toEqual({ mode: 'delta', since: 3, digest: 'd3' })
  // `changed` adds 4 and `fuids` drops 1, which it doesn't list. Without a total in the reply, the
  // two remaining rows are counted.
  await reply({ ok: true, mode: 'delta', ver: 5, digest: 'd5', changed: [row(4)], fuids: [2, 4] })
  expect([shown(), contacts.total]).toEqual([[2, 4], 2])
})

it('requests the whole list again when a friendship changes meanwhile', async () => {
  void contacts.refresh()
  await settle()
  contacts.invalidate()
  // Joins the running request, so two reported changes cost just one more request.
  void contacts.refresh()
  contacts.invalidate()
  await reply(whole(1, 1, 2))
  // Already true while the second request runs: it is set before asking, so that a later change
  // can reset it.
  expect(contacts.isCurrent).toBe(true)
  expect(requests.map(({ data }) => data)).toEqual([{ mode: 'snapshot' }, { mode: 'snapshot' }])
  await reply(whole(2, 2))
  expect([shown(), requests.length, contacts.isCurrent]).toEqual([[2], 2, true])
})

it('never shows one member the friends of another', async () => {
  void contacts.refresh()
  await settle()
  signIn(9)
  void contacts.refresh()
  await settle()
  expect(requests).toHaveLength(2)
  // Answers the request of member 7 while 9 is signed in.
  requests[0]!.answer(whole(1, 1, 2))
  await settle()
  expect(shown()).toEqual([])
  await reply(whole(1, 5))
  expect(shown()).toEqual([5])
  expect(storage.keys().filter(key => key.startsWith('ContactsSnap'))).toEqual(['ContactsSnapV19_1'])
})

it('keeps the list when the server can\'t be reached or sends an invalid reply', async () => {
  void contacts.refresh()
  await settle()
  await reply(whole(1, 1))
  // No connection, a refusal, and a whole list without rows.
  for (const fail of [() => requests.at(-1)!.fail(), () => reply({ ok: false }), () => reply({ ok: true, mode: 'snapshot', ver: 9 })]) {
    contacts.invalidate()
    void contacts.refresh()
    await settle()
    await fail()
    await settle()
    expect([shown(), contacts.failed, contacts.isCurrent]).toEqual([[1], true, false])
  }
})
