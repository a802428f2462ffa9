/*
 * Checks the deducted amount, the fee and the received amount, in that order, for both kinds of
 * points.
 */
import { expect, it } from 'vitest'
import { credit1Breakdown, netpointsBreakdown } from './fees'

const amounts = (breakdown?: ReturnType<typeof netpointsBreakdown>) => breakdown && [breakdown.deducted, breakdown.fee, breakdown.received]

// 12.5 is cut to 12 whole points, and 5 % of them is 0.6. A fee of 150 % counts as 100 %.
it.each([
  ['3', 5, ['3.15', '0.15', '3']],
  ['12.5', 5, ['12.6', '0.6', '12']],
  ['4', 150, ['8', '4', '4']],
  ['4', -1, undefined],
  ['4', 0, undefined],
  ['0', 5, undefined],
  ['', 5, undefined],
])('%s points at %s %%', (entry, fee, shown) => expect(amounts(credit1Breakdown(entry, fee))).toEqual(shown))

it.each([
  ['1.23', 5, ['1.29', '0.06', '1.23']],
  ['0.01', 50, ['0.01', '0.00', '0.01']],
  ['2', 0, ['2.00', '0.00', '2.00']],
  ['0', 5, undefined],
  ['.', 5, undefined],
])('%s lucky-bag points at %s %%', (entry, fee, shown) => expect(amounts(netpointsBreakdown(entry, fee))).toEqual(shown))
