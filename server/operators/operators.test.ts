/*
 * Exercises the operator routes through simulated phones against a seeded app: binding, leaving,
 * ratings, complaints, points and the loss of operator status. Each test starts its own app and
 * then works in order, so later expectations build on the bindings and balances left by earlier
 * steps. Parallel requests check that a rule holds when calls arrive together, and balances are
 * compared with a value read beforehand, so that the seeded amounts don't matter.
 */
import { expect, it } from 'vitest'
import type { BoundOperatorReply, ExchangeInfo, ServedUser } from '../../src/page-operator/operator.dto'
import { balanceOf } from '../data/accounts'
import { members } from '../data/members'
import { operatorBindings } from '../data/operators'
import { move } from '../money/ledger'
import { ledgerFaults, send, start, type Phone } from '../testing'

const REFUSED = { type: 'error' }
const DONE = { type: 'success' }
const OPERATOR = 4

const bound = async (phone: Phone) => (await phone.get<{ data: BoundOperatorReply }>('operator.bound')).data
/**
 * Used for parallel requests, where the number of successes is fixed but not which request gets
 * through.
 */
const times = (results: { type?: unknown }[], type: string) => results.filter(result => result.type === type).length

it('binds a member to one operator, who is rewarded for the first binding only', async () => {
  const [app, lin, fish] = start(1, OPERATOR)
  const balance = () => balanceOf(app.data, OPERATOR, 'network_points')
  const before = balance()
  expect(await fish.post('operator.bind', { operator_uid: OPERATOR })).toMatchObject(REFUSED)
  // Three requests at once, two of them for the same operator, may produce one binding only. The
  // operator's balance must rise by a single reward of 200 cents.
  const tries = await Promise.all([OPERATOR, OPERATOR, 21].map(operator_uid => lin.post('operator.bind', { operator_uid })))
  expect([times(tries, 'success'), balance() - before]).toEqual([1, 200])
  expect(lin.events).toMatchObject([{ type: 'dialog', dialogid: OPERATOR, is_operator: 1, raw: { highmode: 38, special: { value: { user_uid: 1 } } } }])
  expect(await lin.get('operator.match')).toMatchObject({ type: 'error', data: { code: 'already_bound', current_operator_uid: OPERATOR } })

  const { binding } = await bound(lin)
  // Lin is the member in this binding and fish the operator, so the same route must refuse one and
  // serve the other.
  expect(await lin.post('operator.unbindUser', { binding_id: binding!.id, reason: '不' })).toMatchObject(REFUSED)
  expect(await fish.post('operator.unbindUser', { binding_id: binding!.id, reason: '长期不回复' })).toMatchObject(DONE)
  // The last binding is still returned after it has ended, with status 2 and the operator's
  // reason, so the member can read why.
  expect((await bound(lin)).binding).toMatchObject({ status: 2, unbind_reason: '长期不回复' })
  // Binding the same pair again works, but the rise since the start stays at 200: the second
  // binding brings no further reward.
  expect([await lin.post('operator.bind', { operator_uid: OPERATOR }), balance() - before]).toMatchObject([DONE, 200])
})

it('lets a member leave an operator once, for a fee', async () => {
  const [app, amy] = start(3)
  const leave = async () => amy.post('operator.unbindOperator', { binding_id: (await bound(amy)).binding!.id })
  // This has to run before the points arrive, while the member still can't pay.
  expect(await leave()).toMatchObject({ message: '人气福袋不足，无法解绑' })
  move(app.data, { account: 'network_points', to: 3, cents: 5000, remark: '' })
  const before = balanceOf(app.data, OPERATOR, 'network_points')
  // Both calls carry the same binding id. One success and a rise of 1000 cents instead of 2000
  // show that the fee was not passed on twice.
  expect(times(await Promise.all([leave(), leave()]), 'success')).toBe(1)
  expect([balanceOf(app.data, OPERATOR, 'network_points') - before, ledgerFaults(app)]).toEqual([1000, []])
  // A fresh binding is needed here, so that the next refusal comes from the used-up chance and not
  // from a binding that has already ended.
  await amy.post('operator.bind', { operator_uid: OPERATOR })
  expect(await leave()).toMatchObject({ message: '您已使用过主动解绑机会' })
})

it('accepts one rating a month, and complaints with the member\'s own pictures only', async () => {
  const [app, amy, outsider] = start(3, 1)
  const { id } = app.data.find(operatorBindings, { uid: 3 })!
  // The outsider sends the same valid binding id as Amy, so their refusal shows that knowing the
  // id is not enough.
  const rate = (phone: Phone) => phone.post('operator.submitRating', { binding_id: id, operator_uid: OPERATOR, stars: 5 })
  expect([await rate(outsider), await rate(amy), await rate(amy)]).toMatchObject([REFUSED, DONE, { message: '本月已评价' }])
  const complaint = { binding_id: id, category: 'response', severity: 'critical', note: '三天没有回复', images: [] as string[] }
  expect(await amy.post('operator.submitComplaint', { ...complaint, images: ['http://x.test/a.png'] })).toMatchObject(REFUSED)
  expect(await amy.post('operator.submitComplaint', complaint)).toMatchObject(DONE)
})

it('restricts the member list and the exchange of points to operators', async () => {
  const [app, lin, fish] = start(1, OPERATOR)
  for (const [route, query] of [['operator.boundUsers', {}], ['operator.searchUser', { keyword: '周' }], ['operator.lookupUser', { target_uid: 2 }], ['operator.bill', { role: 'operator' }]] as const) {
    const refused = await lin.get(route, query)
    // The undefined data matters as much as the error: a refusal must not carry any member's
    // details along.
    expect([refused.type, refused.data]).toEqual(['error', undefined])
  }
  expect(await lin.post('operator.invite', { target_uid: 2 })).toMatchObject(REFUSED)
  const { message: { data: { items, total } } } = await fish.get<{ message: { data: { items: ServedUser[], total: number } } }>('operator.boundUsers', { page: 3 })
  // With 20 rows a page, page 3 skips 40 of the 45 members and leaves 5, while the total still
  // counts them all.
  expect([items.length, total]).toEqual([5, 45])

  move(app.data, { account: 'network_points', to: OPERATOR, cents: 100_000, remark: '' })
  const before = balanceOf(app.data, OPERATOR, 'credit2')
  const exchange = (request_id: string, fudai_amount = 300) => fish.post('operator.fudaiExchange', { fudai_amount, request_id })
  expect(await lin.post('operator.fudaiExchange', { fudai_amount: 1, request_id: 'a' })).toMatchObject(REFUSED)
  // A repeated request id reports success twice but is carried out once; the balance check below
  // would reveal a second exchange.
  expect(times(await Promise.all([exchange('a'), exchange('a')]), 'success')).toBe(2)
  // Different ids are separate exchanges. After the first 300, two more of 200 would make 700, but
  // only one gets through, and the total of 500 uses up the day.
  expect(times(await Promise.all([exchange('b', 200), exchange('c', 200)]), 'success')).toBe(1)
  // The 500 points exchanged bring 38,000 cents, which is 76 cents for each.
  expect([balanceOf(app.data, OPERATOR, 'credit2') - before, ledgerFaults(app)]).toEqual([38_000, []])
  expect((await fish.get<{ message: { data: ExchangeInfo } }>('operator.fudaiExchangeInfo')).message.data.daily_remaining).toBe(0)
})

it('doesn\'t offer banned operators, and lets their members choose another one', async () => {
  const [app, lin, amy] = start(1, 3)
  app.data.change(members, { uid: OPERATOR }, { banned: true })
  const uids = async (route: string, query?: object) => (await lin.get<{ message: { data: { items: { operator_uid: number }[] } } }>(route, { ...query })).message.data.items.map(({ operator_uid }) => operator_uid)
  expect([...await uids('operator.match'), ...await uids('operator.searchOperator', { keyword: '北岛' })]).not.toContain(OPERATOR)
  expect(await lin.post('operator.bind', { operator_uid: OPERATOR })).toMatchObject(REFUSED)
  // A banned operator appears as revoked (4) to their members, which is what allows the change to
  // operator 21 without leaving first.
  expect((await bound(amy)).operator).toMatchObject({ apply_status: 4 })
  expect(await amy.post('operator.bind', { operator_uid: 21 })).toMatchObject(DONE)
  app.data.change(members, { uid: OPERATOR }, { banned: false })
  // Lifting the ban doesn't bring the old binding back: the member stays with the operator chosen
  // meanwhile.
  expect((await bound(amy)).operator).toMatchObject({ operator_uid: 21, apply_status: 2 })
})

it('lets members of an operator who was revoked choose another one', async () => {
  const [app, amy, fish] = start(3, OPERATOR)
  await send(app, '/development/operator', { uid: OPERATOR, passed: false, note: '多次投诉' })
  // A revoked operator still counts as one here, so that they can open their own centre, although
  // the status is 4.
  expect(await fish.get('operator.center')).toMatchObject({ message: { data: { is_operator: true, apply_status: 4 } } })
  expect((await bound(amy)).operator).toMatchObject({ apply_status: 4 })
  // The elements are awaited from left to right, and the order matters: once operator 21 is bound,
  // matching would be refused because the member already has an operator.
  expect([await amy.get('operator.match'), await amy.post('operator.bind', { operator_uid: OPERATOR }), await amy.post('operator.bind', { operator_uid: 21 })]).toMatchObject([DONE, REFUSED, DONE])
})
