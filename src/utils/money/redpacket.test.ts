/*
 * Checks how refusals are recognised, by their words or by an amount in brackets.
 */
import { expect, it } from 'vitest'
import { extractClaimedAmount, isAlreadyClaimedError } from './redpacket'

// A bracketed amount means claimed only at the end of the text, trailing spaces aside. Further
// inside it is still extracted, hence false with '1.88'.
it.each([
  ['claimed before', { type: 'error', message: '您已领取过该红包' }, true, ''],
  ['nothing left', { type: 'error', message: '手慢了，该红包已领完' }, true, ''],
  ['an amount at the end', { type: 'error', message: { message: '红包(1.88) ' } }, true, '1.88'],
  ['an amount within', { type: 'error', message: '红包(1.88)仅限好友' }, false, '1.88'],
  ['another refusal', { type: 'error', message: '该红包已过期' }, false, ''],
  ['a success', { type: 'success', message: '已领取' }, false, ''],
  ['no text', { type: 'error', message: { received: 1 } }, false, ''],
  ['nothing', null, false, ''],
])('%s', (_, reply, isClaimed, amount) => {
  expect(isAlreadyClaimedError(reply)).toBe(isClaimed)
  expect(extractClaimedAmount(reply)).toBe(amount)
})
