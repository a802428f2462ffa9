import type { Data } from '../base/database'
import { AsyncLocalStorage } from 'node:async_hooks'
import { Refusal } from '../base/refusal'
import { memberSettingsOf } from '../data/members'

/** The member whose request is being answered. */
const requestingMember = new AsyncLocalStorage<number | undefined>()

/** Runs what a member has asked for, or a visitor without a uid. */
export const runForMember = <Result>(uid: number | undefined, work: () => Result): Result => requestingMember.run(uid, work)

export const isTeenager = (data: Data, uid: number) => memberSettingsOf(data, uid).teenager === 1

/** Throws for a member in teenager mode, who neither buys nor pays anything. */
export function checkMayPay(data: Data, uid: number) {
  if (isTeenager(data, uid))
    throw new Refusal(requestingMember.getStore() === uid ? '青少年模式已开启，暂不能使用该功能' : '对方已开启青少年模式，不能付款')
}

/** They don't take anything either. What others send them and what comes back to them still arrives. */
export function checkMayReceive(data: Data, uid: number) {
  if (requestingMember.getStore() === uid)
    checkMayPay(data, uid)
}
