/*
 * Pins the addresses that `toThumb` and `toOrigin` build, with the size in a query or, for
 * provider avatars, in the last path segment.
 */
import { expect, it } from 'vitest'
import { toOrigin, toThumb } from './thumbnailUrl'

const picture = 'https://img.test/a.jpg'
const thumb = (edge: number) => `${picture}?imageMogr2/thumbnail/${edge}x${edge}`

// Edges are clamped, so 8 becomes 16 and 5000 becomes 1024, while 'abc' and -1 fall back to 200.
// 'notqlogo.cn' lacks the dot of a subdomain.
it.each([
  [` ${picture} `, undefined, thumb(200)],
  [picture, 8, thumb(16)],
  [picture, 5000, thumb(1024)],
  [picture, 'abc', thumb(200)],
  [picture, -1, thumb(200)],
  [thumb(640), 120, thumb(120)],
  [`${picture}?v=1`, 120, `${picture}?v=1`],
  ['../static/logo.jpg', 120, '../static/logo.jpg'],
  [null, 120, ''],
  ['https://thirdqq.qlogo.cn/x/0', 640, 'https://thirdqq.qlogo.cn/x/132'],
  ['https://notqlogo.cn/x/0', 200, 'https://notqlogo.cn/x/0?imageMogr2/thumbnail/200x200'],
])('thumbnail of %j at %j', (address, edge, result) => expect(toThumb(address, edge)).toBe(result))

it.each([
  [thumb(640), picture],
  [`${picture}?v=1`, `${picture}?v=1`],
  ['https://thirdqq.qlogo.cn/x/132', 'https://thirdqq.qlogo.cn/x/0'],
])('original of %j', (address, result) => expect(toOrigin(address)).toBe(result))
