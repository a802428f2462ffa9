/*
 * Converts stored course items into rows and back, with and without edits in between.
 */
import { expect, it } from 'vitest'
import { rowOf, savedContent } from './courseBody'
import type { CourseBody } from './mediaRows.dto'
import type { MediaRow } from './useMediaRows'

const video = { url: 'a.mp4', poster: 'a.png', vid: 7, width: 720 }

// Unedited items must come back whole, including fields that the form doesn't know. An edit
// rebuilds the body from the row, which is why `width` and `style` are gone in the last two cases.
it.each([
  ['an entry of a type that the form doesn’t know', 'text', 'card', { uid: 5, title: '名片' }, {}, { type: 'card', body: { uid: 5, title: '名片' } }],
  ['a video that is only known by its id', 'video', 'video', { vid: 7 }, {}, { type: 'video', body: { vid: 7 } }],
  ['a new cover', 'video', 'VIDEO', video, { cover: { path: 'b.png', url: 'b.png' } }, { type: 'video', body: { url: 'a.mp4', poster: 'b.png', vid: 7 } }],
  ['an edited text', 'text', 'text', { text: '春眠', style: 1 }, { text: '不觉晓' }, { type: 'text', body: { text: '不觉晓' } }],
] as const)('saves %s', (_, kind, type, body, changes, saved) => {
  // `changes` overrides the content but not `stored`, just as an edit in the form does.
  const row = { id: 1, ...rowOf(kind, type, body as CourseBody, {}), ...changes } as MediaRow
  expect(savedContent(row, 'url')).toEqual(saved)
})
