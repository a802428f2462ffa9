/*
 * Tests that useFollowList loses or repeats no row when requests overlap or rows disappear. A fake
 * core.get serves slices of two lists of 500 members, and a gate can hold a reply back. Both tests
 * load to the end and compare the uids with what the server knows.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { useFollowList } from './useFollowList'

const members = (first: number) => Array.from({ length: 500 }, (_, index) => ({ uid: first + index }))

/** what the server knows, by route */
let known: Record<string, { uid: number }[]>
/** holds replies back until it resolves */
let gate: Promise<void> | undefined

beforeEach(() => {
  known = { 'follow/following': members(1000), 'follow/fans': members(5000) }
  gate = undefined
  // The slice is cut before the wait, so a held reply carries the rows from the time of its
  // request. Page 2 of 20 gives indexes 20 to 39.
  vi.spyOn(core, 'get').mockImplementation(async (route, { page, pagesize }: Record<string, unknown> = {}) => {
    const end = Number(page) * Number(pagesize)
    const list = known[route]!.slice(end - Number(pagesize), end)
    await gate
    return { list }
  })
})

function open() {
  const query = { route: 'follow/following' as 'follow/following' | 'follow/fans', keyword: '' }
  const { list } = useFollowList(() => query)
  const loadRows = async (least: number) => {
    while (list.rows.value.length < least && !list.finished.value)
      await list.loadMore()
  }
  return { query, list, loadRows, uids: () => list.rows.value.map(({ uid }) => uid) }
}

it('misses no row when the reply for the previous tab is late', async () => {
  const { query, list, loadRows, uids } = open()
  await loadRows(100)
  let release = () => {}
  gate = new Promise(resolve => release = resolve)
  const refreshed = list.refresh()
  // Only the refresh is held; the requests after this line are answered at once.
  gate = undefined
  query.route = 'follow/fans'
  await list.reset()
  release()
  await refreshed
  await loadRows(Infinity)
  expect(uids()).toEqual(known['follow/fans']!.map(({ uid }) => uid))
})

it('misses no row after many were removed from a list that had been refreshed', async () => {
  const { list, loadRows, uids } = open()
  await loadRows(200)
  await list.refresh()
  await loadRows(220)
  const removed = uids().slice(0, 45)
  // After refreshing 200 rows, pages are 200 long. Page 3 would start at index 400, which was 445
  // before 45 rows went, so the list has to make up for the shift.
  known['follow/following'] = known['follow/following']!.filter(({ uid }) => !removed.includes(uid))
  removed.forEach(list.remove)
  await loadRows(Infinity)
  expect(uids()).toEqual(known['follow/following'].map(({ uid }) => uid))
})
