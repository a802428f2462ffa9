import type { Data } from '../base/database'
import type { Member } from '../data/members'
import type { Call } from '../routing'
import { desensitize } from '../../src/core/texts'
import { payPasswordFault } from '../../src/utils/payPassword'
import { now } from '../base/dates'
import { hashPassword, isPasswordNow } from '../base/passwords'
import { payPasswords } from '../data/credit'
import { Refusal, signedIn, text } from '../routing'

const TRIES = 5
const LOCKED_SECONDS = 15 * 60
const OPEN_SECONDS = 10 * 60

/** The app masks the digits with the member's uid, so that nobody reads them at a glance. Masking twice unmasks. */
function unmasked(masked: unknown, { uid }: Member): string {
  try {
    return decodeURIComponent(desensitize(decodeURIComponent(text(masked)), String(uid)))
  }
  catch {
    return ''
  }
}

const guardOf = (data: Data, { uid }: Member) => data.find(payPasswords, { uid }) ?? data.add(payPasswords, { uid })

export const hasPayPassword = (data: Data, { uid }: Member) => Boolean(data.find(payPasswords, { uid })?.hash)

/**
 * Why the masked password doesn't open the accounts; nothing when it does. Return the refusal, since throwing it would
 * take back the count of wrong tries:
 *
 *   const refusal = refusePassport(call, call.params.passport)
 *   if (refusal)
 *     return refusal
 */
export function refusePassport(call: Call, passport: unknown): Refusal | undefined {
  const { data } = call
  const member = signedIn(call)
  const { uid } = member
  const { hash, wrong, lockedUntil } = guardOf(data, member)
  if (!hash)
    return new Refusal('您还未设置支付密码')
  if (lockedUntil > now())
    return new Refusal(`支付密码错误次数过多，请${Math.ceil((lockedUntil - now()) / 60)}分钟后再试`)
  if (isPasswordNow(unmasked(passport, member), hash)) {
    data.change(payPasswords, { uid }, { wrong: 0 })
    return
  }
  const left = TRIES - wrong - 1
  data.change(payPasswords, { uid }, left ? { wrong: wrong + 1 } : { wrong: 0, lockedUntil: now() + LOCKED_SECONDS })
  return new Refusal(left ? `支付密码错误，还可以输入${left}次` : `支付密码错误次数过多，请${LOCKED_SECONDS / 60}分钟后再试`)
}

/** Whoever has proved to be the member may set another password for a while. */
export function openPayPassword(data: Data, member: Member) {
  guardOf(data, member)
  data.change(payPasswords, { uid: member.uid }, { openUntil: now() + OPEN_SECONDS })
}

/** Paying proves the member too, but isn't about the password. */
export const closePayPassword = (data: Data, { uid }: Member) => data.change(payPasswords, { uid }, { openUntil: 0 })

export function setPayPassword(data: Data, member: Member, masked: unknown) {
  const { hash, openUntil } = guardOf(data, member)
  if (hash && openUntil < now())
    throw new Refusal('请先验证身份', { redirect: 'back' })
  const digits = unmasked(masked, member)
  const fault = payPasswordFault(digits)
  if (fault)
    throw new Refusal(fault)
  data.change(payPasswords, { uid: member.uid }, { hash: hashPassword(digits), wrong: 0, lockedUntil: 0, openUntil: 0 })
}
