/*
 * Checks when a stored message counts as the one that was sent, although words may be masked,
 * characters replaced or a path completed.
 */
import { expect, it } from 'vitest'
import { kinds } from '@/shared/chat'
import { blankMessage } from '@/shared/chat/blankMessage'
import { hasContentOf } from './storedMessages'

// A mask must cover at least one character: 加我**吧 fits 加我微信吧 but not 加我吧, where nothing lies
// between the two ends. A single ? is no mask and has to match literally.
it.each([
  ['<p>A &amp; B</p>', 'A & B', true],
  ['<p>加我微信吧</p>', '加我****吧', true],
  ['<p>微信</p>', '**', true],
  ['<p>好😀</p>', '好??', true],
  ['<p>在吗?</p>', '在吗?', true],
  ['<p>A &amp; B</p>', 'A', false],
  ['<p>加我吧</p>', '加我**吧', false],
  ['<p>加你微信吧</p>', '加我**吧', false],
  ['<p>在吗，明天见</p>', '在吗?', false],
])('takes the text %s for the stored %s: %s', (message, stored, expected) => {
  expect(hasContentOf(blankMessage({ id: 1, message: stored }), kinds.text, { message })).toBe(expected)
})

it('recognises a file by its path and a place by its name', () => {
  const picture = blankMessage({ id: 1, highmode: kinds.image, message: 'https://files.example/a/1.jpg?size=2' })
  // The empty path must be refused explicitly, since every string includes it.
  expect(['a/1.jpg', 'a/2.jpg', ''].map(message => hasContentOf(picture, kinds.image, { message }))).toEqual([true, false, false])
  // The latitudes '30.0' and 30 differ in form, which doesn't matter because only name and address
  // are compared.
  const place = blankMessage({ id: 1, highmode: kinds.location, special: { type: 'location', value: { name: '沙滩', address: '滨海路', latitude: '30.0' } } })
  expect(['沙滩', '码头'].map(name => hasContentOf(place, kinds.location, { data: { name, address: '滨海路', latitude: 30 } }))).toEqual([true, false])
})
