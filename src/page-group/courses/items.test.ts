/*
 * Checks how stored course entries are read and turned into chat messages. Raw entries go through
 * normalizeItems first, and the conversion tests pass its result on to toDialogMessage, so both
 * steps are covered together. Serialized shares are built by a small helper and tested alone and
 * as cards.
 */
import { expect, it } from 'vitest'
import { shapeOf } from '@/core/shapes'
import type { CourseItem } from './courses.dto'
import { normalizeItems, parseSerializedShare, toDialogMessage } from './items'

const place = { gid: 7, index: 3, cover: '/cover.png' }
/**
 * For { page: 'x' } this gives a:1:{s:4:"page";s:1:"x";}. The parser accepts any digits as a
 * length, so the counts needn't be byte lengths for the Chinese texts.
 */
const serialized = (fields: Record<string, string>) =>
  `a:${Object.keys(fields).length}:{${Object.entries(fields).map(([name, value]) => `s:${name.length}:"${name}";s:${value.length}:"${value}";`).join('')}}`

it.each([
  ['an object', 'image', { url: '/a.png' }, { url: '/a.png' }],
  ['its JSON text', 'VOICE', ' {"url":"/a.mp3","duration":4}', { url: '/a.mp3', duration: 4 }],
  ['a URL only', 'voice', ' /a.mp3 ', { url: '/a.mp3' }],
  ['a text only', 'poem', ' 春眠 ', { text: '春眠' }],
  ['broken JSON', 'text', '{春眠', { text: '{春眠' }],
  ['a list, which is the text itself', 'text', '["春眠"]', { text: '["春眠"]' }],
  ['nothing', 'video', null, {}],
])('reads a body sent as %s', (_, type, body, read) => {
  // The string among the entries is dropped before numbering, and the remaining entry has no id,
  // so its position yields tmp_0. The array form below keeps its own id.
  expect(normalizeItems({ first: { type, body }, second: 'no entry' })).toMatchObject([{ id: 'tmp_0', body: read }])
  expect(normalizeItems([{ id: 5, type, body }])[0]?.body).toEqual(read)
})

it('recognizes a shared link in a text', () => {
  // The quotes inside the title survive because a value ends only at a quote followed by a
  // semicolon.
  const share = serialized({ page: 'album/detail?aid=3', title: '他说"早"了', extra: '', type: 'group' })
  expect(parseSerializedShare(share)).toMatchObject({ page: 'album/detail?aid=3', title: '他说"早"了', desc: '', type: 'group' })
  // The first has the right start but no readable fields, the second has only a cover, which isn't
  // enough for a card, and the third lacks the leading a: marker.
  for (const text of ['a: "page"', serialized({ page: '', cover: '/a.png' }), '说说 "page"'])
    expect(parseSerializedShare(text)).toBeUndefined()
})

it('converts entries to chat messages', () => {
  const shown = (type: string, body: unknown, fields = {}) => toDialogMessage(normalizeItems(shapeOf<CourseItem[]>().take([{ type, body, ...fields }]))[0]!, place)
  expect(shown('Image', '/a.png')).toMatchObject({ highmode: 4, message: '/a.png', uid: 0, nickname: '成员', avatar: '/cover.png', gid: 7 })
  expect(shown('video', { url: '/a.mp4', poster: '/a.png', vid: '9' })).toMatchObject({ highmode: 2, vid: 9, poster: '/a.png' })
  // A vid of 0 falls through to video_id, then to id, and a body with none of them ends at 0
  // instead of NaN.
  expect([{ vid: 0, video_id: 8, id: 7 }, { id: '7' }, {}].map(body => shown('video', body).vid)).toEqual([8, 7, 0])
  expect(shown('voice', '/a.mp3')).toMatchObject({ highmode: 5, yuyintime: 0, special: { type: 'normal', value: 0 } })
  const card = (fields: Record<string, string>) => shown('text', serialized(fields), { snapshot_nickname: '陈默' }).special
  expect(card({ page: 'x' })).toMatchObject({ type: 'shareinfo', value: { style: 'large', title: '分享内容', cover: '/cover.png', extra: 'share-study-article-card', fromUser: '陈默' } })
  expect(card({ page: 'x', type: 'group' })).toMatchObject({ value: { extra: '' } })
})
