/*
 * Checks how strictly article links are recognised: alone in a message, inside other words, and at
 * the start of a text.
 */
import { expect, it } from 'vitest'
import { extractWechatUrl, isWechatArticleUrl, normalizeWechatArticleUrlForShare } from './articleLink'

const link = 'https://mp.weixin.qq.com/s/Ab-1_x'

it.each([
  ['the editor\'s paragraphs', `<p>${link}\uFEFF</p><p><br></p>`, link],
  ['an escaped query', 'http://mp.weixin.qq.com/s?__biz=a&amp;mid=1', 'http://mp.weixin.qq.com/s?__biz=a&mid=1'],
  ['a link with other words', `<p>${link} look</p>`, ''],
  ['an id with a point', `${link}.html`, ''],
  ['another site', 'https://example.com/s/Ab', ''],
  ['no text', undefined, ''],
])('a message that is only an article: %s', (_, message, found) => expect(normalizeWechatArticleUrlForShare(message)).toBe(found))

// The whole-message check above refuses this same ending, because ".html" is left over once the
// link is removed.
it('finds a link up to where its id ends', () => expect(extractWechatUrl(`see ${link}.html`)).toBe(link))

// Blanks may precede the link, but words may not.
it.each([
  [` ${link} and words`, true],
  ['HTTPS://MP.WEIXIN.QQ.COM/s', true],
  ['https://mp.weixin.qq.com/show', false],
  [`see ${link}`, false],
])('article link %s: %s', (text, is) => expect(isWechatArticleUrl(text)).toBe(is))
