/*
 * Exercises trades in provider credit through requests to the app: buying, selling to a provider
 * and transfers between providers. Each test starts its own app, sends some of its requests in
 * parallel to show that the limits hold under competition, and finally expects ledgerFaults to
 * find nothing. Expected balances are in hundredths, while the amounts in requests are whole
 * credits.
 */
import { expect, it } from 'vitest'
import { balanceOf } from '../data/accounts'
import { purchaseDemands } from '../data/providers'
import { ledgerFaults, passportOf, start } from '../testing'

const STOCK = 20_000

it('doesn\'t oversell the stock, and sells only at the confirmed price', async () => {
  const [app, provider, member] = start(4, 1)
  const buy = (amount: number, fields = {}) => member.post('provider/detail', { buy: 'true', uid: 4, amount: String(amount), payment: 'balance', ...fields })
  expect(await provider.post('provider/transactions', { saveprice: 'true', sell_price: 5.5 / 100 })).toMatchObject({ type: 'success' })
  const before = balanceOf(app.data, 1, 'credit2')
  expect(await buy(300, { price: 0.06 })).toMatchObject({ type: 'error', message: '价格已变更，请确认后重试' })
  expect(await buy(300, { price: 0.055 })).toMatchObject({ type: 'success' })
  // 300 credits at 5.5 cents each cost 1650 cents. The refused attempt at the outdated price must
  // not have taken anything.
  expect(balanceOf(app.data, 1, 'credit2')).toBe(before - 1650)
  expect(await provider.get('provider/orders')).toMatchObject({ sellList: [{ amount: 300, total_price: '16.50' }] })

  // At a hundredth of a cent for one credit, the 19,500 credits below cost 195 cents, so the stock
  // is what runs out and not the member's balance.
  await provider.post('provider/transactions', { saveprice: 'true', sell_price: 0.0001 })
  await buy(STOCK - 500)
  // The stock is now 20,000 - 300 - 19,500 = 200 credits. Of twenty simultaneous purchases of 100,
  // exactly two can succeed.
  const replies = await Promise.all(Array.from({ length: 20 }, () => buy(100)))
  expect(replies.filter(({ type }) => type === 'success')).toHaveLength(2)
  expect(await buy(-100)).toMatchObject({ type: 'error' })
  expect(ledgerFaults(app)).toEqual([])
})

it('enforces the daily limit for purchases from a member', async () => {
  const [app, , member] = start(4, 1)
  const sell = (amount: number) => member.post('provider/detail', { sell: 'true', uid: 4, amount })
  // Either sale alone fits the daily limit of 500, but both together would make 600. Whichever
  // comes second must be refused, leaving 200 for the day.
  const replies = await Promise.all([sell(300), sell(300)])
  expect(replies.map(({ type }) => type).sort()).toEqual(['error', 'success'])
  expect(app.data.find(purchaseDemands, { uid: 4 })?.bought).toBe(300)
  expect(await member.get('provider/detail', { uid: 4 })).toMatchObject({ providerInfo: { daily_remaining: 200 } })
  expect(ledgerFaults(app)).toEqual([])
})

it('transfers credit between providers only, and once for a retried request', async () => {
  const [app, provider, member] = start(4, 2)
  const allocation = { doallocate: 'true', target_uid: 6, amount: 100, requestid: 'one' }
  expect(await member.post('provider/allocate', { ...allocation, passport: passportOf(2) })).toMatchObject({ type: 'error' })
  expect(await provider.post('provider/allocate', { ...allocation, requestid: 'wrong', passport: passportOf(2) })).toMatchObject({ type: 'error' })
  // Both requests carry the same requestid, so the credit must leave the account once. The refused
  // attempt above used another id, which keeps it apart from this pair.
  await Promise.all([1, 2].map(() => provider.post('provider/allocate', { ...allocation, passport: passportOf(4) })))
  expect(balanceOf(app.data, 4, 'credit1')).toBe((STOCK - 100) * 100)
  expect(await provider.post('provider/allocate', { ...allocation, target_uid: 2, requestid: 'two', passport: passportOf(4) })).toMatchObject({ type: 'error' })
  expect(ledgerFaults(app)).toEqual([])
})
