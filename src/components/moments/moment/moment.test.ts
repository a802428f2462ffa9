/*
 * Checks the helpers for names, pictures and share data with tables of cases, then follows a like
 * through the whole chain. There `praiseMoment` sends the request and emits the changed fields,
 * and `useMomentChanges` merges them into two separate lists. The server's answers are mocked on
 * `core.post`, in the order in which the test needs them.
 */
import { describe, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import { praiseMoment } from './actions'
import { useMomentChanges } from './changes'
import type { Moment } from './moment.dto'
import { displayMomentNick } from './names'
import { normalizePics, resolveSingleSize } from './pictures'
import { shareInfoOf } from './shareInfo'

// `{昵称}` is a listed placeholder, and `{小鱼}` is caught by the pattern, which wants at least one
// character between the braces. So `{}` passes as a name.
it.each([
  [' 陈默 ', 7, '陈默'],
  ['{昵称}', 1234567, '用户4567'],
  ['{小鱼}', 88, '用户88'],
  ['{}', 5, '{}'],
  [undefined, 0, '用户'],
])('%j of member %j is called %j', (nickname, uid, name) => expect(displayMomentNick(nickname, uid)).toBe(name))

// `[a.png` isn't valid JSON and therefore counts as one address. Empty text and undefined become a
// list of one entry, which is then filtered out.
it.each([
  [['a.png', ' ', { path: 'b.png' }, { url: '', src: 'c.png' }, 5], ['a.png', 'b.png', 'c.png']],
  ['["a.png","b.png"]', ['a.png', 'b.png']],
  ['[a.png', ['[a.png']],
  ['', []],
  [undefined, []],
])('finds the pictures in %j', (pics, addresses) => expect(normalizePics(pics)).toEqual(addresses))

// At a width of 480, 500 by 2000 would be 1920 high. That exceeds 540, so the height becomes 540
// and the width 135, raised to 180. 2000 by 100 comes to a height of 24, raised to 160.
it.each([
  [1000, 500, 480, 240],
  [500, 2000, 180, 540],
  [2000, 100, 480, 160],
  [0, 0, 420, 315],
])('shows a single picture of %j by %j as %j by %j', (width, height, drawnWidth, drawnHeight) =>
  expect(resolveSingleSize({ width, height })).toEqual({ width: drawnWidth, height: drawnHeight }))

describe('share data of a moment', () => {
  const moment = { id: 3, nickname: '陈默', content: '', pics: [], vid: 0, poster: '', url: '' } as unknown as Moment
  const pictures = Array.from({ length: 12 }, (_, index) => `${index}.png`)

  it.each([
    ['a long text', { content: `<p>${'雪'.repeat(200)}</p>` }, { title: '雪'.repeat(100), cover: '' }],
    ['no text', {}, { title: '陈默的动态', summary: '来自陈默的精彩分享' }],
    ['no name either', { nickname: '' }, { title: '朋友圈动态', summary: '来自好友的精彩分享' }],
    ['twelve pictures', { pics: pictures }, { cover: '0.png', pics: JSON.stringify(pictures.slice(0, 9)) }],
    ['a video', { vid: 5, poster: 'film.png' }, { cover: 'film.png', pics: '[]' }],
    ['a path', { url: '/m/3' }, { url: 'https://site.example/m/3' }],
    ['a bare path', { url: 'm/3' }, { url: 'https://site.example/m/3' }],
    ['an address', { url: 'HTTPS://b.example/3' }, { url: 'HTTPS://b.example/3' }],
  ])('%s', (_, fields, info) => {
    // The root ends in a slash to show that joining it with `/m/3` doesn't double the slash.
    core.system = { ...core.system, siteroot: 'https://site.example/' }
    expect(shareInfoOf({ ...moment, ...fields })).toMatchObject(info)
  })
})

it('updates a like in every list that contains the moment', async () => {
  core.userinfo = { ...core.userinfo, uid: 7, nickname: '陈默' }
  // The second row must stay untouched, and the like of member 5 must survive the new one.
  const rows = [{ id: 3, praise: '1', pralog: { 5: { uid: 5, nickname: '小满' } }, comment: 2 }, { id: 4 }] as unknown as Moment[]
  const lists = [1, 2].map(() => usePagedList<Moment>({ fetch: async () => undefined, key: ({ id }) => id }))
  // No component is mounted here, so this scope takes its place around the listeners.
  const scope = effectScope()
  scope.run(() => lists.forEach(useMomentChanges))
  lists.forEach(list => list.start({ rows, more: false }))
  const praised = () => lists.map(({ rows }) => rows.value.map(({ praised, pralog }) => praised && Object.keys(pralog ?? {})))

  // A reply without `action` counts as a like, since only "cancel" withdraws one.
  const post = vi.spyOn(core, 'post').mockResolvedValueOnce({ type: 'success', html: '2' })
  expect(await praiseMoment(rows[0]!)).toBe(true)
  expect(praised()).toEqual([[['5', '7'], undefined], [['5', '7'], undefined]])
  // `comment` keeps its 2 because the event carries only the fields that a like changes.
  expect(lists[1]?.rows.value[0]).toMatchObject({ praise: '2', comment: 2 })

  // A refused like emits nothing, so the lists stay as the first one left them.
  post.mockResolvedValueOnce({ type: 'error', message: '不行' })
  expect(await praiseMoment(rows[1]!)).toBe(false)
  expect(praised()[0]).toEqual([['5', '7'], undefined])
  scope.stop()
})
