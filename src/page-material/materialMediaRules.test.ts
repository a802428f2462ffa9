/*
 * Fixes the rules by which media get their type, address, name and cover. The two tables pair an
 * input with its expected result, and the tests after them cover whole records, lists and the
 * choice between several covers.
 */
import { expect, it } from 'vitest'
import { inferMaterialMediaType, normalizeMaterialMediaItem, normalizeMaterialMediaList, normalizeMaterialUrl, pickVideoCoverSource } from './materialMediaRules'

// Query and fragment are ignored, and a dot in a folder name doesn't count as an extension. A
// declared type beats the extension unless it is unknown, like "audio".
it.each([
  ['https://a.test/x.JPG?size=2#top', 'image'],
  ['/x.MOV', 'video'],
  ['/v1.png/readme', 'file'],
  [{ type: ' Video ', url: '/x.png' }, 'video'],
  [{ type: 'audio', url: '/x.png' }, 'image'],
  [undefined, 'file'],
])('the type of %j is %s', (source, kind) => expect(inferMaterialMediaType(source)).toBe(kind))

/**
 * The capitals show that the scheme is matched in either case and copied unchanged. Of the rest,
 * the host alone is used.
 */
const base = 'HTTP://a.test/deep/page?x'
it.each([
  [' BLOB:1 ', { baseUrl: base }, 'BLOB:1'],
  ['//b.test/x', {}, 'https://b.test/x'],
  ['//b.test/x', { baseUrl: base }, 'HTTP://b.test/x'],
  ['./x.png', { baseUrl: base }, 'HTTP://a.test/x.png'],
  ['../x.png', { baseUrl: base }, 'HTTP://a.test/../x.png'],
  ['x.png', { baseUrl: 'http:///' }, 'x.png'],
  ['x.png', { resolveUrl: (path: string) => ` /files/${path} ` }, '/files/x.png'],
  ['x.png', { resolveUrl: () => ' ' }, 'x.png'],
])('completes %j with %j', (address, options, whole) => expect(normalizeMaterialUrl(address, options)).toBe(whole))

it('resolves a cover relative to its video, and keeps unknown fields', () => {
  const item = normalizeMaterialMediaItem({ url: 'https://a.test/b/film.mp4?x', poster: '/c.jpg', size: 5 })
  expect(item).toEqual({ type: 'video', url: 'https://a.test/b/film.mp4?x', showUrl: 'https://a.test/b/film.mp4?x', name: 'film.mp4', poster: 'https://a.test/c.jpg', size: 5 })
  expect(normalizeMaterialMediaList({})).toEqual([])
  // An entry that is neither text nor record keeps its place in the list, with empty fields.
  expect(normalizeMaterialMediaList([7])).toEqual([{ type: 'file', url: '', showUrl: '', name: '' }])
})

it('prefers the manually selected cover', () => {
  // A cover of mere spaces counts as missing, so the next source is taken.
  expect(pickVideoCoverSource({ manualPoster: ' ', selectorPoster: ' s ', uploadPoster: 'u' })).toEqual({ source: 'selector', value: 's' })
  expect(pickVideoCoverSource()).toEqual({ source: 'empty', value: '' })
})
