// @vitest-environment node
import { afterEach, beforeEach, expect, it } from 'vitest'
import type { SigninPageData } from '../../src/page-member/signin/signin.dto'
import type { OrvaneServer } from '../app'
import { DAY, dayText, now } from '../base/dates'
import { balanceOf } from '../data/accounts'
import { earnings, dailyCheckIns } from '../data/rewards'
import { move } from '../money/ledger'
import { ledgerFaults, type Phone, start } from '../testing'
import { placedMembers } from './autoPlacement'

let app: OrvaneServer
let me: Phone

beforeEach(() => {
  [app, me] = start(3)
})
// Every test also has to leave the ledger without faults, whatever it asserts itself.
afterEach(() => expect(ledgerFaults(app)).toEqual([]))

/**
 * Loading the page is what signs the member in; there is no separate request for it.
 */
const look = async () => (await me.get<{ data: SigninPageData }>('signin/getPageData')).data

it('pays for the daily sign-in once, with a bonus on the seventh consecutive day', async () => {
  // A run of 6 yesterday makes today the seventh day: 1000 + 6 * 200 is capped at 2000, and the
  // bonus of 5000 makes 7000 cents, or 70 tickets. Tomorrow's run of 8 has no bonus, so 20 remain.
  app.data.add(dailyCheckIns, { uid: 3, day: dayText(now() - DAY), run: 6, cents: 0 })
  const before = balanceOf(app.data, 3, 'credit1')
  // Two simultaneous requests and a third one afterwards must lead to a single payment.
  await Promise.all([look(), look()])
  expect((await look()).sign).toEqual({ today_credit: 70, tomorrow_credit: 20, continuous_days: 7, unit: '流量券' })
  expect(balanceOf(app.data, 3, 'credit1') - before).toBe(7000)
})

it('buys placements from incoming tickets after the contract is signed, at most three', async () => {
  /** Credits an income and returns what was spent on placements. */
  const earn = (cents: number, more = {}) => {
    const before = balanceOf(app.data, 3, 'credit1')
    move(app.data, { account: 'credit1', to: 3, cents, remark: '', ...more })
    // The balance without any purchase would be `before + cents`, so the difference is what the
    // placements cost.
    return before + cents - balanceOf(app.data, 3, 'credit1')
  }
  expect(earn(10_000)).toBe(0)
  // The second signature must not change the result.
  await me.post('signin/signAutoPlace', {})
  await me.post('signin/signAutoPlace', {})
  // Income marked as `returned` buys nothing, even after the contract.
  expect(earn(10_000, { returned: true })).toBe(0)
  // A placement costs 10,000 cents, and smaller income is carried over: 9999 buys nothing, 1 more
  // completes the first price, and 20,000 buys two at once. That makes three, so the last 10,000
  // stay in the account.
  expect([9999, 1, 20_000, 10_000].map(cents => earn(cents))).toEqual([0, 10_000, 20_000, 0])
  expect(placedMembers(app.data)).toEqual([3])
})

it('credits income of teenagers without buying placements', async () => {
  await me.post('signin/signAutoPlace', {})
  await me.post('member/teenager', { password: 'a', enable: 1 })
  const before = balanceOf(app.data, 3, 'credit1')
  move(app.data, { account: 'credit1', to: 3, cents: 10_000, remark: '' })
  // The whole income stays in the account despite the signed contract.
  expect([balanceOf(app.data, 3, 'credit1') - before, placedMembers(app.data)]).toEqual([10_000, []])
})

it('pays pending earnings once, and not while an upgrade is required', async () => {
  app.data.add(earnings, { uid: 3, kind: 'dividend', cents: 1250 })
  // The `limit` blocks this row until the member upgrades.
  app.data.add(earnings, { uid: 3, kind: 'commission', cents: 500, limit: 'group' })
  expect(await me.get('advertiser.checkDividend')).toMatchObject({ has_pending: true, total_amount: 12.5 })
  // The first claim removes the row, so the other one finds nothing. Sorting the types keeps the
  // test independent of which request wins.
  const claims = await Promise.all([1, 2].map(() => me.post('advertiser.claimDividend', {})))
  expect(claims.map(({ type }) => type).sort()).toEqual(['error', 'success'])
  expect(await me.post('advertiser.claimCommissionDaily', {})).toMatchObject({ type: 'error' })
})
