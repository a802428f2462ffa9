// @vitest-environment node
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { PointsLogReply, PointsMembersReply, PointsRulesReply, SignReply } from '../../src/page-group/points/points.dto'
import type { OrvaneServer } from '../app'
import { balanceOf } from '../data/accounts'
import { pointRules, groupPointsOf } from '../data/groupPoints'
import { ledgerFaults, type Phone, phone, start } from '../testing'

/** Member 4 is the founder, 1 a manager, 2 and 3 are ordinary members; 8 is not in the group. */
const gid = 102

/**
 * Started anew before each test, so that points and rules changed by one test don't reach the
 * next.
 */
let app: OrvaneServer
let founder: Phone
let one: Phone
let other: Phone
beforeEach(() => {
  // Fakes the date alone. Timers keep running, so awaited requests still finish.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2031-03-07T12:00') });
  [app, founder, one, other] = start(4, 2, 3)
})
afterEach(() => vi.useRealTimers())

/**
 * Reads the points from the data directly, independent of the routes under test.
 */
const balance = (uid: number) => groupPointsOf(app.data, gid, uid)
const sign = (from: Phone) => from.post<SignReply>('group/sign', { cid: gid, sign: true })
/**
 * Saves as the founder. Rules that aren't named keep their values.
 */
const rule = (rules: object) => founder.post('group/pointsrules', { gid, rules, save: true })

it('counts consecutive days by calendar day, and starts again after a missed one', async () => {
  // Ten points plus two for each earlier day of the run, at most 13: the days give 10, 12 and 13
  // instead of 14. The 10th is missed, so the 11th gives 10 again, and the sum is 45.
  await rule({ daily_basic_points: '10', daily_check_in_points: '2', highest_day_points: '13' })
  const before = balance(3)
  const run = []
  // The first two times are two minutes apart but on different days; the next two are almost 47
  // hours apart and still consecutive.
  for (const time of ['2031-03-07T23:59', '2031-03-08T00:01', '2031-03-09T23:00', '2031-03-11T00:00']) {
    vi.setSystemTime(new Date(time))
    // Of two simultaneous check-ins exactly one may count. Sorting the types leaves open which.
    const replies = await Promise.all([sign(other), sign(other)])
    expect(replies.map(({ type }) => type).sort()).toEqual(['error', 'success'])
    const { signDays, points } = replies.find(({ type }) => type === 'success')!
    run.push([signDays, points])
  }
  expect(run).toEqual([[1, 10], [2, 12], [3, 13], [1, 10]])
  expect(balance(3) - before).toBe(45)
  // Without `sign` the route just reports. On the 12th the run of the 11th can still be continued,
  // so it shows 1; on the 13th it is broken and shows 0.
  vi.setSystemTime(new Date('2031-03-12T08:00'))
  expect(await other.post('group/sign', { cid: gid })).toEqual({ type: 'success', signedToday: false, signDays: 1 })
  vi.setSystemTime(new Date('2031-03-13T08:00'))
  expect(await other.post('group/sign', { cid: gid })).toMatchObject({ signDays: 0 })
})

it('pays out no more than the founder\'s stock, even for simultaneous requests', async () => {
  await rule({ exchange_rate_credit2: 100, exchange_rate_limit: 200 })
  // The stock is in hundredths, so 100 is one yuan: enough for one of the two requests below.
  app.data.change(pointRules, { gid }, { credit2: 100 })
  const before = [2, 3].map(uid => [balance(uid), balanceOf(app.data, uid, 'credit2')] as const)
  // The second request uses another route and calls the account `money`, yet has to draw on the
  // same stock.
  const replies = await Promise.all([
    one.post('group/pointsexchange', { cid: gid, type: 'credit2', num: 1 }),
    other.post('group/points/exchange', { gid, type: 'money', num: 1 }),
  ])
  expect(replies).toMatchObject([{ type: 'success' }, { type: 'error', msg: '群主的余额库存不足' }])
  // The winner pays 100 points for 100 hundredths of a yuan; the loser keeps both amounts as they
  // were.
  expect([balance(2), balanceOf(app.data, 2, 'credit2')]).toEqual([before[0]![0] - 100, before[0]![1] + 100])
  expect([balance(3), balanceOf(app.data, 3, 'credit2')]).toEqual(before[1])
  expect(ledgerFaults(app)).toEqual([])
})

// Each row replaces fields of a request that would otherwise be valid. Three yuan cost 300 points
// against a limit of 200, and a rate of 0 switches credit1 off.
it.each([
  ['nothing', { num: 0 }],
  ['less than nothing', { num: -1 }],
  ['more than a day allows', { num: 3 }],
  ['an account that is switched off', { type: 'credit1' }],
  ['an unknown account', { type: 'credit3' }],
])('refuses to exchange points for %s', async (_, fields) => {
  await rule({ exchange_rate_credit1: 0, exchange_rate_credit2: 100, exchange_rate_limit: 200 })
  const before = balance(2)
  expect(await one.post('group/pointsexchange', { cid: gid, type: 'credit2', num: 1, ...fields })).toMatchObject({ type: 'error', msg: expect.any(String) })
  expect(balance(2)).toBe(before)
})

it('adjusts points once for a retried request, never below zero, and only for managers', async () => {
  const before = balance(3)
  // The same request id is sent twice, as after a lost reply, and must add the 30 points once.
  const change = { cid: gid, uid: 3, type: 'add', amount: 30, remark: '整理资料', requestid: 'lost' }
  await founder.post('group/updatepoints', change)
  await founder.post('group/updatepoints', change)
  expect(balance(3)).toBe(before + 30)
  // The empty id keeps these from passing as retries. One point more than the member has is
  // refused; the exact amount leaves 0.
  expect(await founder.post('group/updatepoints', { ...change, type: 'sub', amount: before + 31, requestid: '' })).toMatchObject({ msg: '积分不足' })
  expect(await founder.post('group/updatepoints', { ...change, type: 'sub', amount: before + 30, requestid: '' })).toMatchObject({ type: 'success' })
  expect(balance(3)).toBe(0)

  // Member 2 is an ordinary member. The log is refused because it asks for the entries of member
  // 3, not for their own.
  for (const [route, fields] of [['updatepoints', change], ['pointsrules', { gid, rules: { status: false }, save: true }], ['memberpoints', { gid }], ['memberpointslog', { cid: gid, uid: 3 }]] as const)
    expect([route, await one.post(`group/${route}`, { ...fields, requestid: '' })]).toMatchObject([route, { type: 'error' }])
  const { total, list, userInfo } = await other.post<PointsLogReply>('group/memberpointslog', { cid: gid, page: 1, pageSize: 2 })
  // The newest entry comes first, so it is the deduction of the whole balance.
  expect([total > 2, list.length, list[0]?.points, userInfo?.points]).toEqual([true, 2, -before - 30, 0])
  const found = await founder.post<PointsMembersReply>('group/memberpoints', { gid, keyword: '3' })
  expect(found).toMatchObject({ total: 1, list: [{ uid: 3, points: 0 }] })
})

it('keeps the stock when the rules are saved, and refunds it when the group is dissolved', async () => {
  const { rules } = await founder.post<PointsRulesReply>('group/pointsrules', { gid })
  const stock = rules.credit2
  // Sends all rules back with a different stock, which must be ignored.
  await rule({ ...rules, credit2: 99_999, invite_friends_points: 7 })
  // Decimals are refused. The comparison below also shows that the refused request left no trace.
  expect(await rule({ exchange_rate_credit2: '2.5' })).toMatchObject({ type: 'error' })
  expect((await founder.post<PointsRulesReply>('group/pointsrules', { gid })).rules).toEqual({ ...rules, invite_friends_points: 7 })
  const before = balanceOf(app.data, 4, 'credit2')
  await founder.post('group/set', { gid, exitsubmit: 'true' })
  // The reply gave the stock in yuan, the balance is in hundredths.
  expect(balanceOf(app.data, 4, 'credit2')).toBe(before + stock * 100)
  expect(ledgerFaults(app)).toEqual([])
})

it('rewards messages up to the daily limit, in a single log entry', async () => {
  await rule({ speech_reward_points: 2, speech_limit_points: 3 })
  const before = balance(3)
  const { total } = await other.post<PointsLogReply>('group/memberpointslog', { cid: gid })
  // The messages bring the day's total to 2, then 3 at the limit, then nothing more. The log grows
  // by one entry, as the second reward updates the first.
  for (const message of ['早', '今天谁在家？', '谢谢'])
    await other.post('dialog/postchat', { cid: gid, type: 'group', highmode: 0, message })
  expect(balance(3) - before).toBe(3)
  expect(await other.post('group/memberpointslog', { cid: gid })).toMatchObject({ total: total + 1 })
  expect(await phone(app, 9).post('group/pointsrules', { gid })).toMatchObject({ type: 'error' })
})
