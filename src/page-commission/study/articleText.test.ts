/*
 * Checks that videos leave the text in document order, with `src` taken from the element or its
 * `source` child. A video with a `javascript:` address disappears altogether, and pictures lose
 * their fixed sizes.
 */
import { expect, it } from 'vitest'
import { readArticle } from './articleText'

it.each([
  ['two videos around a text', '<VIDEO src="/a.mp4" poster="/a.png"></VIDEO><p>字</p><video>\n<source src=\'https://x.test/b.mp4\'></video>', [{ src: '/a.mp4', poster: '/a.png' }, { src: 'https://x.test/b.mp4', poster: '' }], '<p>字</p>'],
  ['videos without a usable URL', '<video></video><video src="javascript:alert(1)"></video>', [], ''],
  ['a picture of a fixed size', '<img width="900" height="10" style="width:900px" src="/a.png">', [], '<img src="/a.png">'],
  ['whitespace only', ' \n ', [], ''],
])('reads %s', (_, content, videos, html) => expect(readArticle(content)).toEqual({ html, videos }))
