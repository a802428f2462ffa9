/*
 * Tests commissions from payment to page on a freshly started app, through the same requests that
 * phones send. The cases cover the inviters' shares of an order, the path of an application
 * through rejection and approval, the monthly team list, and access to an area. start returns the
 * app followed by one client for each uid given. Where a state is hard to reach by requests, the
 * tests write to the data directly.
 */
import { expect, it } from 'vitest'
import type { CommissionHome, CommissionLogPage, CommissionOrderPage, TeamOverview } from '../../src/page-commission/distribution/distribution.dto'
import { DAY, now } from '../base/dates'
import { balanceOf, type Account } from '../data/accounts'
import { roleApplications } from '../data/commissions'
import { changeMember, findMember, members } from '../data/members'
import { orders } from '../data/orders'
import { move } from '../money/ledger'
import { createOrder, payFromAccount } from '../money/orders'
import { ledgerFaults, start } from '../testing'

const REFUSED = { type: 'error' }

// The columns are the paying account, the price, the account that earns, and the shares of the
// direct and the indirect inviter. Of 19,800 cents they get 10% and 5%: 1980 and 990. Tickets are
// rounded down to whole hundreds: 10% of 30,500 is 3050, which gives 3000, and 5% is 1525, which
// gives 1500.
it.each([
  ['yuan', 'credit2', 19_800, 'credit3', 1980, 990],
  ['flow tickets, a whole number of them', 'credit1', 30_500, 'credit1', 3000, 1500],
  ['lucky-bag points, which earn nothing', 'network_points', 19_800, 'credit3', 0, 0],
] as const)('pays the inviter of a buyer once in %s', async (_, account, cents, earned, direct, indirect) => {
  const [app, friend, patron, grandpatron] = start(1, 5, 6)
  const { data } = app
  // The chain of invitations is 1, invited by 5, invited by 6, so 5 earns the direct share and 6
  // the indirect one.
  changeMember(data, findMember(data, 1)!, { inviter: 5 })
  changeMember(data, findMember(data, 5)!, { inviter: 6 })
  data.add(roleApplications, { uid: 6, role: 'distributor', status: 1, profile: { realname: '', mobile: '', province: '', city: '', district: '', agent_level: 0 }, addtime: 1 })
  data.remove(roleApplications, { uid: 5, role: 'team' })
  move(data, { account, to: 1, cents, remark: '' })
  const balance = (uid: number, account: Account) => balanceOf(data, uid, account)
  // The members may own something from the start, so the test compares differences.
  const before = [balance(5, earned), balance(6, earned)] as const

  // In the lucky-bag case the order is created for credit2, and only the payment names
  // network_points.
  const order = createOrder(data, { uid: 1, kind: 'upgradevip', goods: { groupid: 2 }, title: 'VIP会员', account: account === 'network_points' ? 'credit2' : account, cents })
  payFromAccount(data, order, 1, account)
  // Paying the same order again must neither move money nor pay commissions a second time.
  payFromAccount(data, order, 1, account)
  expect([balance(5, earned) - before[0], balance(6, earned) - before[1], ledgerFaults(app)]).toEqual([direct, indirect, []])

  const view = Number(earned === 'credit1')
  const { orders: [newest] } = await patron.get<CommissionOrderPage>('commission.sales', { view })
  const { logs: [log] } = await patron.get<CommissionLogPage>('commission.logs')
  // Without a commission, neither the newest order nor the newest log entry may come from this
  // purchase, so both comparisons have to be false.
  expect([newest?.tid === order.tid, log?.summary?.startsWith('林晓雨')]).toEqual([direct > 0, direct > 0])
  const { allSubCount, subordinates } = await grandpatron.get<TeamOverview>('teamcommission')
  // The total also counts members invited indirectly, while the list contains only the direct
  // ones.
  expect([allSubCount > subordinates.length, subordinates.map(({ uid }) => uid)]).toEqual([true, [5]])
  expect(await friend.get<CommissionHome>('commission')).toMatchObject({ iscommission: false, canapply: true, agenter: { uid: 5 }, invitaCode: 0 })
})

it('accepts an application, and a corrected one after a rejection', async () => {
  const [app, chen] = start(2)
  // Decides on member 2's application. The request names no role, so the same helper serves the
  // distributor and the team application.
  const decide = (passed: boolean) => app.fetch(new Request('http://localhost/development/commission', { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify({ uid: 2, passed, note: '资料不全' }) }))
  const apply = (profile: object) => chen.post('commission.apply', { submitapply: 'true', profile })
  expect(await apply({ realname: ' ' })).toMatchObject(REFUSED)
  // The phone also sends a status and a mobile number. The next check shows that neither is taken
  // over: the application waits with status 0 and has the account's number.
  expect(await apply({ realname: '陈默', status: 1, mobile: '1' })).toMatchObject({ type: 'success' })
  expect((await chen.get('commission.apply')).applyinfo).toMatchObject({ status: 0, profile: { mobile: '13800000002' } })
  await decide(false)
  expect((await chen.get('commission.apply')).applyinfo).toMatchObject({ status: 2, remark: '资料不全' })
  await apply({ realname: '陈默' })
  await decide(true)
  expect(await chen.get('commission')).toMatchObject({ iscommission: true })
  expect(await apply({ realname: '陈默' })).toMatchObject(REFUSED)

  // Team leaders apply without a form, by opening the page.
  expect((await chen.get('teamcommission.apply')).applyinfo).toMatchObject({ id: 2, status: 0 })
  await decide(true)
  expect(await chen.post('teamcommission.isAgent', {})).toEqual({ status: true })
})

it('lists the members invited in a month, with this month\'s figures of their own teams', async () => {
  const [app, leader] = start(5)
  const { data } = app
  // Longer than any calendar month, so going back this far always leads to an earlier month.
  const month = 32 * DAY
  const join = (inviter: number, ago: number) => data.add(members, { nickname: '新人', inviter, regtime: now() - ago }).uid
  const [old, young] = [join(5, 24 * month), join(5, 0)]
  // The old member's only invitee joined 768 days ago and therefore counts in downlineCount but
  // not in monthNewCount.
  const buyer = join(old, 24 * month)
  move(data, { account: 'credit2', to: buyer, cents: 19_800, remark: '' })
  const order = createOrder(data, { uid: buyer, kind: 'upgradevip', goods: { groupid: 2 }, title: 'VIP会员', cents: 19_800 })
  // Orders may wait for long until they are paid.
  data.change(orders, { tid: order.tid }, { addtime: now() - month })
  // The order is now 32 days old but paid today. The expected 198.00 shows that the amount goes by
  // the time of payment.
  payFromAccount(data, order, buyer, 'credit2')
  const rows = async (monthIndex: number) => (await leader.get<TeamOverview>('teamcommission', { monthIndex })).subordinates
  expect((await rows(0)).find(({ uid }) => uid === old)).toMatchObject({ downlineCount: 1, monthNewCount: 0, downlineAmount: '198.00' })
  // Index 0 included the member who joined long ago. Index 1 is limited to those who joined this
  // month, so only the young one remains.
  const listed = (await rows(1)).map(({ uid }) => uid)
  expect([old, young].map(uid => listed.includes(uid))).toEqual([false, true])
})

it('shows an area only to its agent', async () => {
  const [, chen, agent] = start(2, 5)
  expect(await chen.get('areacommission', { time: 'today', page: 1 })).toMatchObject(REFUSED)
  // Member 5 is already an agent at city level in the start data, so the title is the city's name.
  expect(await agent.get('areacommission', { time: 'week', page: 1 })).toMatchObject({ usertitle: '绍兴市', totalUsers: 18 })
})
