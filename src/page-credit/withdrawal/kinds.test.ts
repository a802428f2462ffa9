/*
 * Checks what the member receives from a balance or commission withdrawal after the fees.
 */
import { expect, it } from 'vitest'
import { balanceWithdrawal, commissionWithdrawal } from './kinds'

// 100 less 1 % and 3 yuan is 96. Unreadable text gives NaN, which ends as 0.00, whereas an empty
// entry gives 0.
it.each([
  ['100', { fee: 1, perFee: 3 }, '96.00'],
  ['3', { fee: 1, perFee: 3 }, '0.00'],
  ['', { fee: 1, perFee: 3 }, '0'],
  ['100', { fee: 1, perFee: 0 }, '99.00'],
  ['1.2.3', { fee: 1, perFee: 0 }, '0.00'],
])('pays out a balance of %s yuan with the fees %o as %s', (entry, fees, actual) => expect(balanceWithdrawal.arrival(entry, fees)).toBe(actual))

it.each([
  ['100', 0, '100'],
  ['33.33', 0.6, '33.13002'],
  ['', 0.6, '0'],
])('pays out a commission of %s yuan with a fee of %s %% as %s', (entry, fee, actual) => expect(commissionWithdrawal.arrival(entry, { fee, perFee: 0 })).toBe(actual))
