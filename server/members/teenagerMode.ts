import type { Data } from '../base/database'
import { AsyncLocalStorage } from 'node:async_hooks'
import { Refusal } from '../base/refusal'
import { settingsOf } from '../data/members'

/** The member whose request is being answered. */
const asking = new AsyncLocalStorage<number | undefined>()

/** Runs what a member has asked for, or a visitor without a uid. */
export const askedBy = <Result>(uid: number | undefined, work: () => Result): Result => asking.run(uid, work)

export const isTeenager = (data: Data, uid: number) => settingsOf(data, uid).teenager === 1

/** Throws for a member in teenager mode, who neither buys nor pays anything. */
export function checkPayer(data: Data, uid: number) {
  if (isTeenager(data, uid))
    throw new Refusal(asking.getStore() === uid ? '青少年模式已开启，暂不能使用该功能' : '对方已开启青少年模式，不能付款')
}

/** They don't take anything either. What others send them and what comes back to them still arrives. */
export function checkTaker(data: Data, uid: number) {
  if (asking.getStore() === uid)
    checkPayer(data, uid)
}
