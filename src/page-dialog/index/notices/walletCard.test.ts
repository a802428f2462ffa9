/*
 * Checks which messages count as wallet cards and how their time is shown, using JSON bodies built
 * around one valid card.
 */
import { expect, it } from 'vitest'
import { walletPayCard, walletPayCardTime } from './walletCard'

/**
 * The amount is a number on purpose: the parsed card must contain it as the text 50.
 */
const card = { service: '支付成功', voucher_title: '余额充值', amount: 50 }
const message = (body: object, addtime = 0) => ({ highmode: 21, message: JSON.stringify(body), addtime })

it('returns a card only when its required fields are set', () => {
  expect(walletPayCard(message(card))).toMatchObject({ amount: '50', desc: '' })
  expect(walletPayCard(message({ ...card, amount: '' }))).toBeUndefined()
  expect(walletPayCard({ highmode: 21, message: 'no card' })).toBeUndefined()
  expect(walletPayCard({ ...message(card), highmode: 1 })).toBeUndefined()
})

it('formats times in seconds and in milliseconds', () => {
  // Months count from 0, so 4 is May. The local time keeps the expectation independent of the time
  // zone.
  const seconds = new Date(2026, 4, 6, 7, 8, 9).getTime() / 1000
  expect([seconds, seconds * 1000].map(time => walletPayCardTime(message(card, time)))).toEqual(['2026-05-06 07:08', '2026-05-06 07:08'])
  expect(walletPayCardTime(message({ ...card, time_text: '昨天' }, seconds))).toBe('昨天')
  // With an addtime of 0 there is no time to show.
  expect(walletPayCardTime(message(card))).toBe('')
})
