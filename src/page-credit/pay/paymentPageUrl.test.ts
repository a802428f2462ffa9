import { expect, it } from 'vitest'
import { paymentPageUrl } from './paymentPageUrl'

it.each([
  ['https://pay.test/?nid=card', 'https://pay.test/?nid=card&tid=7'],
  ['https://pay.test/?nid=card#top', 'https://pay.test/?nid=card&tid=7#top'],
  ['https://pay.test/?v=2#/cashier?nid=card', 'https://pay.test/?v=2#/cashier?nid=card&tid=7'],
])('adds the order to the query that the page reads: %s', (page, url) => {
  expect(paymentPageUrl(page, '7')).toBe(url)
})
