/*
 * Covers stored file names, relative and rooted paths, and full URLs. The host `app.test` must
 * survive the cutting of "/app", and an empty site root leaves a bare file name unchanged.
 */
import { expect, it } from 'vitest'
import { normalizePosterUrl } from './posterUrl'

it.each([
  ['storage/a.png', 'https://x.test/app/', 'https://x.test/storage/a.png'],
  ['a.png', 'https://x.test/app/', 'https://x.test/storage/a.png'],
  ['./addons/a.png', 'https://x.test/sub/App/', 'https://x.test/sub/addons/a.png'],
  ['/a.png', 'https://app.test/app/', 'https://app.test/a.png'],
  ['//x.test/a.png', '', 'https://x.test/a.png'],
  ['HTTP://x.test/a.png', 'https://y.test/app/', 'HTTP://x.test/a.png'],
  ['a.png', '', 'a.png'],
])('poster %s at %s', (address, siteroot, url) => expect(normalizePosterUrl(address, siteroot)).toBe(url))
