/*
 * Checks which targets after a payment are accepted and how the two confirmations choose the next
 * page.
 */
import { expect, it } from 'vitest'
import { encodeurl } from '@/core/addresses'
import { registerPages } from '@/platform/pages'
import { afterAnswer, afterSocket, readSuccessTo } from './destination'

it.each([
  [encodeurl(encodeurl('recommend/index?id=5&auto_submit=1')), 'recommend/index?id=5&auto_submit=1'],
  ['a/b?off=50%', 'a/b?off=50%'],
  ['back', 'back'],
  ['https://evil.test/', ''],
  ['javascript%3Aalert(1)', ''],
  ['core::logout', ''],
  ['tel:110', ''],
  ['trtc/video?cid=5', ''],
])('reads the page after the payment from %s: "%s"', (given, route) => {
  // `acts: true` is what gets the last route refused, although it is a page of the app.
  registerPages([{ path: 'pages/trtc/video', acts: true }], {}, { home: '', defaultTitle: '' })
  expect(readSuccessTo(given)).toBe(route)
})

// The second origin separates the functions: an empty `fp` means 'back' for a reply, while the
// socket needs equal, non-empty values.
it.each([
  [{ fp: 'dialog', tp: 'dialog', successTo: '' }, 'back', 'back'],
  [{ fp: '', tp: 'x', successTo: '' }, 'back', 'order'],
  [{ fp: 'detail', tp: '', successTo: '' }, 'order', 'order'],
  [{ fp: 'a', tp: 'a', successTo: 'plan' }, 'plan', 'plan'],
])('the next page for %j', (origin, answer, socket) => {
  expect([afterAnswer(origin, 'order'), afterSocket(origin, 'order')]).toEqual([answer, socket])
})
