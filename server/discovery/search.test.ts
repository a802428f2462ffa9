// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import type { SearchKind, SearchReply } from '../../src/pages/search/index/search.dto'
import type { OrvaneServer } from '../app'
import { groups } from '../data/groups'
import { members, memberSettings } from '../data/members'
import { blocks } from '../data/relations'
import { phone, start } from '../testing'

/**
 * The cases rely on CHEN being a friend of LIN in the sample data and on STRANGER not being one.
 */
const LIN = 1
const CHEN = 2
const STRANGER = 5

let app: OrvaneServer

beforeEach(() => {
  [app] = start()
})

/**
 * Without a `searchtype` the server settles the kind itself and names it in the reply.
 */
const search = (uid: number, keyword: string, searchtype: SearchKind | '' = '', more: object = {}) =>
  phone(app, uid).post<SearchReply>('search', { searchsubmit: 'true', keyword, searchtype, ...more })

const hide = (uid: number) => app.data.add(memberSettings, { uid, allow_search: 0 })

// Each `change` runs after the app has started and before the search. The two closed cases for
// CHEN differ because friendship opens the search by name, while a number has to pass
// `whereFindable` even between friends.
it.each<[string, keyword: string, viewer: number, change: () => unknown, isFound: boolean]>([
  ['by a part of the name', '晓雨', STRANGER, () => {}, true],
  ['by the account in capitals', 'LINXIAOYU', STRANGER, () => {}, true],
  ['by the mobile number', '13800000001', STRANGER, () => {}, true],
  ['not by a part of the number', '1380000000', STRANGER, () => {}, false],
  ['not by strangers when closed', '晓雨', STRANGER, () => hide(LIN), false],
  ['by friends, also when closed', '晓雨', CHEN, () => hide(LIN), true],
  ['not by number when closed', '13800000001', CHEN, () => hide(LIN), false],
  ['not by who was blocked', '晓雨', CHEN, () => app.data.add(blocks, { uid: LIN, fuid: CHEN }), false],
  ['not when banned', '晓雨', CHEN, () => app.data.change(members, { uid: LIN }, { banned: true }), false],
])('finds a member %s', async (_, keyword, viewer, change, isFound) => {
  change()
  const { result } = await search(viewer, keyword, 'member', { page: 1 })
  // Looks for LIN alone, so other members who match the keyword don't disturb a case.
  expect(result.member!.some(({ uid }) => uid === LIN)).toBe(isFound)
})

it('finds hidden groups and chat messages for their members only', async () => {
  const counts = async (uid: number, keyword: string) => (await search(uid, keyword)).totals
  expect(await counts(LIN, '周末爬山')).toMatchObject({ group: 1 })
  expect(await counts(STRANGER, '周末爬山')).toMatchObject({ group: 0 })
  // The same search now succeeds, which shows that `ishide` alone kept the group from the
  // stranger.
  app.data.change(groups, { id: 101 }, { ishide: false })
  expect(await counts(STRANGER, '周末爬山')).toMatchObject({ group: 1 })

  const { result, searchtype } = await search(CHEN, '植物园南门')
  expect(searchtype).toBe('chatlog')
  expect(result.chatlog).toMatchObject([{ gid: 101, groupname: '周末爬山', nickname: '林晓雨', messagesp: '周六七点半，植物园南门集合' }])
  expect(await counts(STRANGER, '植物园南门')).toMatchObject({ chatlog: 0 })
})

it('searches the text of messages, not their HTML', async () => {
  const lin = phone(app, LIN)
  await lin.post('dialog/postchat', { cid: CHEN, message: '<p>甲 &lt; 乙</p>' })
  expect((await search(CHEN, '甲 < 乙', 'chatlog')).result.chatlog).toMatchObject([{ nickname: '林晓雨', messagesp: '甲 < 乙' }])
  expect((await search(LIN, '甲 < 乙', 'chatlog')).result.chatlog).toMatchObject([{ nickname: '陈默', messagesp: '我：甲 < 乙' }])
  // The stored HTML does contain the letter p, so the row passes the preselection in SQL; the
  // comparison with the plain text has to drop it.
  expect((await search(CHEN, '<p>', 'chatlog')).totals).toEqual({ chatlog: 0 })
})

it('pages members and filters them by the form', async () => {
  // Odd indexes get 温州市, so 15 of the 30 new members pass the city filter.
  app.data.db.insert(members).values(Array.from({ length: 30 }, (_, index) => ({ uid: 100 + index, nickname: '山里人', residecity: index % 2 ? '温州市' : '宁波市' }))).run()
  // A '0' stands for a field that isn't set and must not filter.
  const screens = { gender: '0', online: '0', residecity: '温州市' }
  const pages = [await search(LIN, '', 'member', { screens, page: 1 }), await search(LIN, '山里', 'member', { page: 1 }), await search(LIN, '山里', 'member', { page: 2 })]
  // Each pair is the hits on the page and the total. A page holds 20, so 30 matches split into 20
  // and 10 while the total stays 30.
  expect(pages.map(({ result, totals }) => [result.member!.length, totals!.member])).toEqual([[15, 15], [20, 30], [10, 30]])
  // Filters can replace the keyword for members, but not for chat messages.
  expect(await search(LIN, '', 'chatlog', { screens })).toMatchObject({ message: '请输入关键字进行搜索', type: 'error' })
})
