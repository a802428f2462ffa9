import type { Data } from '../base/database'
import { accountNames, TICKETS_FOR_YUAN } from '../data/accounts'
import { Refusal } from '../routing'
import { move } from './ledger'

/** What one yuan of balance buys. */
export const exchangeRates = { credit1: TICKETS_FOR_YUAN, network_points: 1 }

/** Buys flow tickets or lucky-bag points from the member's balance. */
export function exchangeBalance(data: Data, uid: number, account: keyof typeof exchangeRates, cents: number) {
  if (cents <= 0)
    throw new Refusal('请输入正确的金额')
  const name = accountNames[account]
  move(data, { account: 'credit2', from: uid, cents, remark: `兑换${name}` })
  move(data, { account, to: uid, cents: cents * exchangeRates[account], remark: '余额兑换' })
}
