/*
 * Checks where a link begins and ends in a message's HTML, and which addresses stay as they are.
 */
import { expect, it } from 'vitest'
import { linkAddresses } from './webAddresses'

const link = (address: string) => `<a href="${address}">${address}</a>`

// An &amp; belongs to the address, while &nbsp; ends it. An address can't end in a bracket or a
// full stop, so the ")." behind one stays outside the link.
it.each([
  ['up to the words around it', '<p>看https://a.cn/b?c=1&amp;d=2，好吗</p>', `<p>看${link('https://a.cn/b?c=1&amp;d=2')}，好吗</p>`],
  ['without the end of the sentence', '(http://a.cn/b).&nbsp;', `(${link('http://a.cn/b')}).&nbsp;`],
  ['without its scheme', '上www.a.cn/b，好', `上<a href="https://www.a.cn/b">www.a.cn/b</a>，好`],
  ['not inside another address', 'me@www.a.cn http://b.cn/www.a.cn', `me@www.a.cn ${link('http://b.cn/www.a.cn')}`],
  ['not inside a tag', '<img src="https://a.cn/1.gif">', '<img src="https://a.cn/1.gif">'],
  ['not inside a link', '<a href="https://a.cn">https://a.cn</a>', '<a href="https://a.cn">https://a.cn</a>'],
])('links an address %s', (_, html, linked) => expect(linkAddresses(html)).toBe(linked))
