import { AsyncLocalStorage } from 'node:async_hooks'
import type { Data } from '../base/database'
import { hashPassword, isPassword } from '../base/passwords'
import { Refusal } from '../base/refusal'
import { changeSettings, memberSettingsOf, teenagerPasswords } from '../data/members'
import type { Call } from '../routing'
import { FailedAttempts } from '../signIn/failedAttempts'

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

/** The password, which is independent of the member's other ones, is needed to leave the mode again. */
export async function startTeenagerMode(data: Data, uid: number, password: string) {
  if (isTeenager(data, uid))
    throw new Refusal('青少年模式已开启')
  const hash = await hashPassword(password)
  await data.whenFree(() => {
    data.remove(teenagerPasswords, { uid })
    data.add(teenagerPasswords, { uid, hash })
    changeSettings(data, uid, { teenager: 1 })
  })
}

export async function endTeenagerMode({ data, use, address }: Call, uid: number, password: string) {
  if (!isTeenager(data, uid))
    return
  const succeed = use(FailedAttempts).begin(`teenager ${uid}`, address)
  if (!await isPassword(password, data.find(teenagerPasswords, { uid })?.hash ?? ''))
    throw new Refusal('独立密码不正确')
  succeed()
  await data.whenFree(() => changeSettings(data, uid, { teenager: 0 }))
}
