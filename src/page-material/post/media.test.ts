/*
 * Checks that stored media survive the way into the editor's rows and back, including fields that
 * the rows don't carry.
 */
import { expect, it } from 'vitest'
import type { MediaRow } from '@/components/forms/MediaRows/useMediaRows'
import { mediaOf, rowsOf } from './media'

it('keeps the server\'s fields of a file when saving, except for a changed cover', () => {
  const video = { type: 'video', url: 'videos/a.mp4', showUrl: 'https://cdn.test/a.mp4', name: 'a', poster: 'https://cdn.test/a.jpg', duration: 12, width: 720 }
  const picture = { type: 'image', url: 'images/b.png', showUrl: 'https://cdn.test/b.png', name: 'b', poster: 'x', size: 3 }
  const rows = rowsOf([video, picture]) as MediaRow[]
  expect(mediaOf(rows)).toEqual([video, picture])
  // The copied row still holds the same `file` object, which leads `mediaOf` to the stored record.
  expect(mediaOf([{ ...rows[0]!, cover: { path: 'c', url: 'https://cdn.test/c.jpg' } }])).toEqual([{ ...video, poster: 'https://cdn.test/c.jpg' }])
})
