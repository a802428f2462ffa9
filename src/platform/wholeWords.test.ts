/*
 * Splits a sentence at the inserted zero-width spaces to show that none stands next to the comma.
 */
import { expect, it } from 'vitest'
import { wholeWords } from './wholeWords'

it('breaks between words, and never before a mark', () => {
  expect(wholeWords('支付成功，请前往钱包').split('\u200B')).toEqual(['支付', '成功，请', '前往', '钱包'])
})
