/*
 * Checks that sending a comment survives a bad connection and a member who goes on typing. The
 * mocked core.get serves pages of `stored`, and the mocked core.post writes into it as `line`
 * dictates, so the tests can assert on what the server really holds. `stored` is rebuilt before
 * each test, while `line` has to be set by the test itself before it sends.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope, ref, shallowRef } from 'vue'
import type { MomentComment } from '@/components/moments/moment/moment.dto'
import { core } from '@/core'
import type { Player } from './usePlayer'
import { useVideoComments } from './useVideoComments'

type Comments = ReturnType<typeof useVideoComments>

const ME = 7
/**
 * Smaller than the three stored comments, so that 9 and 8 fill the first page and 5 is found only
 * on the second.
 */
const PAGE_SIZE = 2

/** newest first, on a server that ignores request ids */
let stored: MomentComment[]
/**
 * 'good' stores and answers, 'lost' stores but throws instead of answering, 'broken' throws
 * without storing.
 */
let line: 'good' | 'lost' | 'broken'

const comment = (id: number, uid: number): MomentComment => ({ id, uid, nickname: '', avatar: '', content: '', datetime: '', praise: '', praised: false, comment: 0, comments: [] })

/**
 * The id is the same for every added comment, so one sent twice shows up as two entries with id
 * 100.
 */
function post(cid: number) {
  const added = comment(100, ME)
  if (cid)
    stored.find(({ id }) => id === cid)!.comments.push(added)
  else
    stored.unshift(added)
}

beforeEach(() => {
  // Comment 8 is the member's own, an older one that must not be mistaken for the comment being
  // sent.
  stored = [comment(9, 1), comment(8, ME), comment(5, 1)]
  core.userinfo = { ...core.userinfo, uid: ME }
  vi.spyOn(core, 'toast').mockReturnValue(undefined)
  // Pages count from 1: page 2 is slice(2, 4), which leaves comment 5.
  vi.spyOn(core, 'get').mockImplementation(async (_, { page } = {}) =>
    ({ comments: stored.slice((Number(page) - 1) * PAGE_SIZE, Number(page) * PAGE_SIZE), total: stored.length }))
  vi.spyOn(core, 'post').mockImplementation(async (_, { data } = {}) => {
    if (line !== 'broken')
      post((data as { cid: number }).cid)
    if (line !== 'good')
      throw new Error('offline')
    return { type: 'success', message: '评论成功' }
  })
})

it.each([
  ['a comment that never arrived is sent again, although the member has written older ones', 'broken', 0],
  ['a reply under a later page isn’t sent twice', 'lost', 5],
] as const)('%s', async (_, fault, cid) => {
  const video = { id: fault === 'lost' ? 1 : 2, comments: 3 }
  const player = { state: ref({ list: [video] }), current: shallowRef(video), change: () => {}, vid: ref(0), cid: ref(0) } as unknown as Player
  const { draft, list, open, doComment } = effectScope().run(() => useVideoComments(player, () => {}))!
  // Comment 5 is on the second page, so the list has to load that far before the reply is sent.
  if (cid) {
    open()
    await vi.waitUntil(() => list.rows.value.length)
    await list.loadMore()
  }
  Object.assign(draft, { commentcontent: '好看', commentId: cid })
  line = fault
  await expect(doComment()).rejects.toThrow()
  line = 'good'
  await doComment()
  expect(core.toast).toHaveBeenLastCalledWith('评论成功', undefined, 'success')
  // Looks through comments and replies alike. After 'broken' the second attempt has to store the
  // comment; after 'lost' it is there already, and the second attempt must add none.
  expect([...stored, ...stored.flatMap(({ comments }) => comments)].filter(({ id }) => id === 100)).toHaveLength(1)
})

it.each([
  ['nothing', () => {}, { commentId: 0, commentcontent: '' }],
  ['another comment, which takes the sent text along', (comments: Comments) => comments.doReply(comment(5, 1), '陈默'), { commentId: 5, commentcontent: '回复 陈默：' }],
  ['a new text', ({ draft }: Comments) => draft.commentcontent = '第二条', { commentId: 0, commentcontent: '第二条' }],
])('an answer clears only what was sent: meanwhile the member turned to %s', async (_, goOn, left) => {
  const video = { id: 3, comments: 3 }
  const player = { state: ref({ list: [video] }), current: shallowRef(video), change: () => {}, vid: ref(0), cid: ref(0) } as unknown as Player
  const comments = effectScope().run(() => useVideoComments(player, () => {}))!
  line = 'good'
  comments.draft.commentcontent = '第一条'
  // Not awaited yet, so that goOn changes the draft before the answer is handled. In the reply
  // case the draft becomes the 6 characters of the prefix plus the 3 sent ones, and cutting the
  // last 3 leaves just the prefix.
  const sending = comments.doComment()
  goOn(comments)
  await sending
  expect(comments.draft).toMatchObject(left)
})
