import type { Data } from '../base/database'
import { AsyncLocalStorage } from 'node:async_hooks'
import { Refusal } from '../base/refusal'
import { memberSettingsOf } from '../data/members'

/** The uid of the member whose request is being handled; undefined for a visitor. */
const requestingMember = new AsyncLocalStorage<number | undefined>()

/** Runs `work` as part of this member's request. */
export const runForMember = <Result>(uid: number | undefined, work: () => Result): Result => requestingMember.run(uid, work)

export const isTeenager = (data: Data, uid: number) => memberSettingsOf(data, uid).teenager === 1

/** Throws when the member is in teenager mode, in which nothing can be bought or paid. */
export function checkMayPay(data: Data, uid: number) {
  if (isTeenager(data, uid))
    throw new Refusal(requestingMember.getStore() === uid ? '青少年模式已开启，暂不能使用该功能' : '对方已开启青少年模式，不能付款')
}

/** Throws when a member in teenager mode tries to collect money. Money that others send and refunds are allowed. */
export function checkMayReceive(data: Data, uid: number) {
  if (requestingMember.getStore() === uid)
    checkMayPay(data, uid)
}
