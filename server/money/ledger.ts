import { sql } from 'drizzle-orm'
import type { Data } from '../base/database'
import { now } from '../base/dates'
import { Refusal } from '../base/refusal'
import { SITE, accountNames, type Account, accounts, movements, balanceOf } from '../data/accounts'
import { runForMember, checkMayPay, checkMayReceive } from '../members/teenagerMode'

/*
 * Moves money between accounts. The balance of an account is the sum of its movements, and each movement takes from one
 * account what it adds to another:
 *
 *   move(data, { account: 'credit2', from: 1, to: 2, cents: 1250, remark: '转赠给陈默', received: '林晓雨转赠' })
 *
 * What members buy is an order: see orders.ts.
 */

interface Move {
  account: Account
  cents: number
  /** uids; the site when left out */
  from?: number
  to?: number
  /** the text in both members' statements; `received` replaces it for the receiver */
  remark: string
  received?: string
  /** the order or the withdrawal that it belongs to */
  tid?: string
  /** the member whose action caused it */
  about?: number
  /** The money belonged to the receiver before, so it is no income. */
  returned?: boolean
}

type Income = Pick<Move, 'account' | 'cents'> & { uid: number }

const incomeListeners: ((data: Data, income: Income) => void)[] = []

/** Calls the listener for all income of members, within the transaction of the movement. */
export const onIncome = (listener: typeof incomeListeners[number]) => void incomeListeners.push(listener)

/** Moves an amount. Throws a refusal when the balance is too low or a member is in teenager mode. */
export function move(data: Data, { account, cents, from = SITE, to = SITE, remark, received = remark, tid = '', about = 0, returned }: Move) {
  if (!Number.isSafeInteger(cents) || cents <= 0)
    throw new RangeError(`${cents} is no amount to move`)
  data.transaction(() => {
    checkMayPay(data, from)
    checkMayReceive(data, to)
    if (from !== SITE && balanceOf(data, from, account) < cents)
      throw new Refusal(`您的${accountNames[account]}不足`)
    const addtime = now()
    for (const [uid, peer, change, remarked] of [[from, to, -cents, remark], [to, from, cents, received]] as const) {
      data.add(movements, { uid, peer, account, cents: change, remark: remarked, tid, about, addtime })
      data.db.insert(accounts).values({ uid, account, cents: change })
        .onConflictDoUpdate({ target: [accounts.uid, accounts.account], set: { cents: sql`${accounts.cents} + ${change}` } }).run()
    }
    if (to !== SITE && !returned)
      incomeListeners.forEach(listener => listener(data, { uid: to, account, cents }))
  })
}

/** Gives money back to the member it came from, also in teenager mode. */
export const refund = (data: Data, movement: Move) => runForMember(undefined, () => move(data, { ...movement, returned: true }))
