/*
 * Checks where the order number and the token end up in a payment page's URL, with and without a
 * query behind the "#".
 */
import { expect, it } from 'vitest'
import { core } from '@/core'
import { paymentPageUrl } from './paymentPageUrl'

it.each([
  ['https://pay.test/?nid=card', 'https://pay.test/?nid=card&tid=7'],
  ['https://pay.test/?nid=card#top', 'https://pay.test/?nid=card&tid=7#top'],
  ['https://pay.test/?v=2#/cashier?nid=card', 'https://pay.test/?v=2#/cashier?nid=card&tid=7'],
])('adds the order to the query that the page reads: %s', (page, url) => {
  expect(paymentPageUrl(page, '7')).toBe(url)
})

it('keeps the member’s token in front of a "#"', () => {
  core.userinfo = { ...core.userinfo, uid: 1, token: 'secret' }
  // The page has to be on the site's own origin, because the token isn't added for the foreign
  // host used above.
  const page = `${location.origin}/pay`
  expect(paymentPageUrl(`${page}#/cashier?nid=card`, '7')).toBe(`${page}?authkey=secret#/cashier?nid=card&tid=7`)
  expect(paymentPageUrl(`${page}?nid=card`, '7')).toBe(`${page}?nid=card&tid=7&authkey=secret`)
})
