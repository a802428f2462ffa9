import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { CallFailed } from '@/core/callFailed'
import { get } from '@/core/calls'
import { state } from '@/core/state'
import { storage } from '@/platform/storage'
import { accountChanged } from './accountChange'
import { useContactsDirectory } from './contactsDirectory'

vi.mock('@/core/calls', () => ({ get: vi.fn() }))

interface Question { revision?: string, known_revision?: string, letter?: string, limit?: number, after_fuid?: string, before_fuid?: string }

let directory: ReturnType<typeof useContactsDirectory>
let friends: Record<string, number[]>
let revision: number
let isOffline: boolean
let asked: string[]

const range = (from: number, to: number) => Array.from({ length: to - from }, (_, at) => from + at)
const settle = () => new Promise(resolve => setTimeout(resolve, 5))

function window(letter: string, { limit = 200, after_fuid, before_fuid }: Question) {
  const all = friends[letter]!
  const fitting = all.filter(uid => (!after_fuid || uid > Number(after_fuid)) && (!before_fuid || uid < Number(before_fuid)))
  const uids = before_fuid ? fitting.slice(-limit) : fitting.slice(0, limit)
  const [first_fuid = 0, last_fuid = 0] = [uids[0], uids.at(-1)]
  return { ok: true, stale: false, revision, l: letter, rows: uids.map(u => ({ u, l: letter, r: `${letter}${u} of ${state.userinfo.uid}`, a: '' })), first_fuid, last_fuid, has_before: false, has_after: false, checksum: '0'.repeat(64) }
}

function answer(route: string, question: Question) {
  if (isOffline)
    throw new CallFailed('timeout')
  asked.push([question.letter, question.after_fuid, question.before_fuid].filter(Boolean).join() || 'manifest')
  if (route === 'friend/contacts_window')
    return question.revision === String(revision) ? window(question.letter!, question) : { ok: false, error: 'stale_revision', stale: true }
  if (question.known_revision === String(revision))
    return { ok: true, stale: false, unchanged: true, revision }
  const buckets = Object.entries(friends).map(([l, { length: c }]) => ({ l, c }))
  return { ok: true, stale: false, unchanged: false, revision, total: buckets.reduce((sum, { c }) => sum + c, 0), buckets, page_size: 200, max_page_size: 500, first_window: buckets[0] ? window(buckets[0].l, {}) : null }
}

async function startApp() {
  setActivePinia(createPinia())
  directory = useContactsDirectory()
  await directory.refresh()
}

async function look(from: number, to: number) {
  directory.look(from, to)
  await settle()
}

async function signIn(uid: number) {
  state.userinfo = { uid, groupid: 1, avatar: '', token: 't' }
  accountChanged(uid)
}

beforeEach(async () => {
  friends = { A: range(1, 1001), M: range(1, 301), Z: range(1, 4) }
  revision = 7
  isOffline = false
  asked = []
  storage.clear()
  vi.mocked(get).mockReset().mockImplementation(async (route, question) => answer(route, question as Question))
  signIn(12)
  await startApp()
})

const rowAt = (letter: string, place: number) => directory.groups.find(group => group.letter === letter)?.list[place]
const names = (...places: [string, number][]) => places.map(([letter, place]) => rowAt(letter, place)?.fuid)

it('has the rows in sight and those around them, and asks for nothing twice', async () => {
  await look(0, 12)
  expect([directory.total, names(['A', 0], ['M', 0])]).toEqual([1303, [1, undefined]])
  await look(990, 1002)
  expect(names(['A', 999], ['A', 680], ['M', 0], ['M', 299])).toEqual([1000, 681, 1, 300])
  await look(985, 997)
  expect(asked.sort()).toEqual(['A,200', 'A,700', 'M', 'M,200', 'Z', 'manifest'])
})

it('opens without a network at the letter where the member was', async () => {
  await look(1000, 1012)
  isOffline = true
  await startApp()
  expect([directory.firstLetter, directory.ready, directory.failed]).toEqual(['M', true, true])
  await look(1000, 1012)
  expect(names(['M', 11], ['A', 100])).toEqual([12, undefined])

  isOffline = false
  await directory.retry()
  await look(90, 102)
  expect([names(['A', 100]), directory.failed]).toEqual([[101], false])
})

it('shows what the phone has while the server takes its time', async () => {
  await look(1000, 1012)
  vi.mocked(get).mockReturnValue(new Promise(() => {}))
  void startApp()
  await look(1000, 1012)
  expect(names(['M', 0], ['M', 11])).toEqual([1, 12])
})

it('says so when rows in sight don\'t come, and not when it only looked ahead', async () => {
  vi.mocked(get).mockRejectedValue(new CallFailed('timeout'))
  await look(0, 12)
  expect(directory.failed).toBe(false)
  await look(1300, 1303)
  expect(directory.failed).toBe(true)
})

it('begins anew with a new version, whoever notices it', async () => {
  await look(1000, 1012)
  revision = 8
  friends = { B: [5], M: range(2, 301) }
  await look(400, 412)
  await look(0, 12)
  expect([directory.total, directory.firstLetter, names(['B', 0], ['A', 0])]).toEqual([300, 'B', [5, undefined]])
  expect(storage.keys().filter(key => key.includes('page:12%3A7'))).toEqual([])
})

it('shows nobody the friends of another', async () => {
  await look(0, 12)
  signIn(9)
  expect([directory.ready, names(['A', 0])]).toEqual([false, [undefined]])
  await directory.refresh()
  await look(0, 12)
  expect(rowAt('A', 0)?.remark).toBe('A1 of 9')
})
