// @vitest-environment node
import type { SigninPageData } from '../../src/page-member/signin/record'
import { afterEach, beforeEach, expect, it } from 'vitest'
import type { OrvaneServer } from '../app'
import { dayText, now } from '../base/dates'
import { balanceOf, move } from '../data/credit'
import { earnings, signIns } from '../data/rewards'
import { ledgerFaults, type Phone, start } from '../testing'
import { placedMembers, placeFrom } from './placements'

let app: OrvaneServer
let me: Phone

beforeEach(() => {
  [app, me] = start(3)
})
afterEach(() => expect(ledgerFaults(app)).toEqual([]))

const look = async () => (await me.get<{ data: SigninPageData }>('signin/getPageData')).data

it('pays for signing in once a day, more for each day in a row and an extra on the seventh', async () => {
  // Yesterday's run of 6 makes today the seventh day in a row. Tomorrow's 20 tickets show the
  // usual reward without the extra, which accounts for the other 50 of today's 70.
  app.data.add(signIns, { uid: 3, day: dayText(now() - 86_400), run: 6, cents: 0 })
  const before = balanceOf(app.data, 3, 'credit1')
  // Three page loads, two of them simultaneous, may pay only once.
  await Promise.all([look(), look()])
  expect((await look()).sign).toEqual({ today_credit: 70, tomorrow_credit: 20, continuous_days: 7, unit: '流量券' })
  expect(balanceOf(app.data, 3, 'credit1') - before).toBe(7000)
})

it('advertises a member’s card from what comes in, three times at the most and only after the contract', async () => {
  // The balance covers more than three placements of 10,000, so the final 0 below comes from the
  // limit and not from a lack of tickets.
  move(app.data, { account: 'credit1', to: 3, cents: 50_000, remark: '' })
  const earn = (cents: number) => {
    const before = balanceOf(app.data, 3, 'credit1')
    // `placeFrom` is told about an income but doesn't credit it, so the drop in balance is exactly
    // what was spent.
    placeFrom(app.data, 3, cents)
    return before - balanceOf(app.data, 3, 'credit1')
  }
  expect(earn(10_000)).toBe(0)
  await me.post('signin/signAutoPlace', {})
  await me.post('signin/signAutoPlace', {})
  // Amounts add up until they cover a placement: 9999 isn't enough, but 1 more is. Two further
  // placements reach the maximum of three, and the last income buys nothing.
  expect([9999, 1, 10_000, 10_000, 10_000].map(earn)).toEqual([0, 10_000, 10_000, 10_000, 0])
  expect(placedMembers(app.data)).toEqual([3])
})

it('hands out what waits once, and not before a due upgrade', async () => {
  app.data.add(earnings, { uid: 3, kind: 'dividend', cents: 1250 })
  // Its limit must keep this amount from being paid out, unlike the dividend above.
  app.data.add(earnings, { uid: 3, kind: 'commission', cents: 500, limit: 'group' })
  expect(await me.get('advertiser.checkDividend')).toMatchObject({ has_pending: true, total_amount: '12.50' })
  // Of two simultaneous claims, one is paid and the other refused, in whichever order they are
  // handled.
  const claims = await Promise.all([1, 2].map(() => me.post('advertiser.claimDividend', {})))
  expect(claims.map(({ type }) => type).sort()).toEqual(['error', 'success'])
  expect(await me.post('advertiser.claimCommissionDaily', {})).toMatchObject({ type: 'error' })
})
