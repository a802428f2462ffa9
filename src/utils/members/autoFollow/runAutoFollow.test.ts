/*
 * Drives `runAutoFollow` with a fake host page that records posted batches, loads and messages.
 * The cases cover which members are chosen, what ends the loading, and what is shown when nobody
 * can be followed.
 */
import { expect, it, vi } from 'vitest'
import { type Candidate, runAutoFollow } from './runAutoFollow'

const people = (from: number, count: number): Candidate[] => Array.from({ length: count }, (_, index) => ({ uid: from + index }))

/** A list that grows by one page with each load. */
function host(first: Candidate[], pages: Candidate[][] = []) {
  const list = [...first]
  const posted: string[] = []
  return {
    posted,
    toast: vi.fn(),
    showResult: vi.fn(),
    // Hands out the same array that `loadMoreAsync` extends, so asking again after a load shows
    // the new members.
    getCandidates: () => list,
    hasMore: () => pages.length > 0,
    loadMoreAsync: vi.fn(async () => void list.push(...pages.shift()!)),
    postRun: async (uids: string) => {
      posted.push(uids)
      const count = uids.split(',').length
      // Each uid costs 10, so four members make 40.
      return { type: 'success', message: '', meta: { success_count: count, charged: count * 10 } }
    },
  }
}

it('follows members in the order of the list, each once, and loads pages until there are enough', async () => {
  // Only uid 3 counts on the first page. Two loads add 4 to 7, which makes five candidates for
  // four places, so 7 is not posted and the third page is not loaded.
  const page = host([{ uid: 1, _isSelf: true }, { uid: 2, _isFollowing: true }, { uid: 3 }, { uid: 3 }], [people(4, 2), people(6, 2), people(8, 2)])
  expect(await runAutoFollow({ ...page, count: 4, labelName: ' 客户 ' })).toEqual({ successTotal: 4, chargedTotal: 40 })
  expect([page.posted, page.loadMoreAsync.mock.calls.length]).toEqual([['3,4,5,6'], 2])
  expect(page.showResult).toHaveBeenCalledWith('已自动关注 4 人，消耗 40 流量券，已打标签「客户」')
})

it('follows the loaded members if a page fails or if the pages never end', async () => {
  const failing = host([{ uid: 3 }], [people(4, 2)])
  // A rejected load ends the loading but not the run, so uid 3 is still posted.
  failing.loadMoreAsync.mockRejectedValue(new Error('offline'))
  await runAutoFollow({ ...failing, count: 50 })
  // Empty pages never raise the number of candidates, so the limit of 30 loads ends the loop.
  const endless = host([{ uid: 3 }], Array.from({ length: 99 }, () => []))
  await runAutoFollow({ ...endless, count: 50 })
  expect([failing.posted, endless.posted, endless.loadMoreAsync.mock.calls.length]).toEqual([['3'], ['3'], 30])
})

it.each([
  ['no candidates are left', { getCandidates: () => [] }, '本页暂无可关注的新用户'],
  ['the page can’t send requests', { postRun: undefined }, '自动关注暂不可用'],
  ['the server rejects the request', { postRun: async () => ({ type: 'error', message: '您的流量券不足' }) }, '您的流量券不足'],
])('shows an error when %s', async (_, change, text) => {
  const page = host(people(1, 3))
  expect(await runAutoFollow({ ...page, count: 2, ...change })).toEqual({ successTotal: 0, chargedTotal: 0 })
  expect([page.toast.mock.calls, page.showResult.mock.calls]).toEqual([[[text]], []])
})
