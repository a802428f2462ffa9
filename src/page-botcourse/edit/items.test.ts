/*
 * Feeds single raw items through shapeOf and mapItems, as a reply would be, to check how loosely
 * typed fields and the different forms of a body end up in an editor row.
 */
import { expect, it } from 'vitest'
import { shapeOf } from '@/core/shapes'
import type { ShownItem } from '../botcourse.dto'
import { mapItems } from './items'

const read = (item: object) => mapItems(shapeOf<ShownItem[]>().take([item]))[0]!

it('converts texts from a chat to plain text and keeps the id of their message', () => {
  const origin = { src: 'group_import', src_msg_id: '12' }
  // The text is no longer HTML after conversion, so src turns to "manual"; left as "group_import",
  // it would be converted again on the next load.
  expect(read({ type: 'text', body: { text: '<p>1 &lt; 2</p><p>好</p>' }, ...origin })).toMatchObject({ text: '1 < 2\n好', own: { src: 'manual', src_msg_id: 12 } })
  expect(read({ type: 'text', body: { text: '1 &lt; 2' } })).toMatchObject({ text: '1 &lt; 2', own: { src: 'manual', src_msg_id: 0 } })
  expect(read({ type: 'image', body: '{"url":"a.png"}', display: { url: '/files/a.png' }, ...origin })).toMatchObject({ file: { path: 'a.png', url: '/files/a.png' }, own: { src: 'group_import' } })
})

it.each([
  ['plain text', ' 春眠\n 不觉晓', ' 春眠\n 不觉晓'],
  ['a number', '2031', '2031'],
  ['nothing', null, ''],
])('reads a body of %s', (_, body, text) => {
  // "2031" is valid JSON but no record, so it is kept as text.
  expect(read({ type: 'text', body }).text).toBe(text)
})

it.each([['1', 1], ['true', 0], [1, 1], [undefined, 0]])('reads is_teaser %s as %s', (is_teaser, own) => {
  expect(read({ type: 'text', is_teaser }).own?.is_teaser).toBe(own)
})
