import { desensitize } from '../../src/shared/desensitize'
import { payPasswordError } from '../../src/shared/payPassword'
import type { Data } from '../base/database'
import { now } from '../base/dates'
import { KeyedQueue } from '../base/keyedQueue'
import { hashPassword, isPassword } from '../base/passwords'
import type { Member } from '../data/members'
import { payPasswords } from '../data/payPasswords'
import type { Call } from '../routing'
import { Refusal, signedIn, text } from '../routing'

const TRIES = 5
const LOCKED_SECONDS = 15 * 60
const OPEN_SECONDS = 10 * 60

/** The app obfuscates the digits with the member's uid. Applying the same function again restores them. */
function unmasked(masked: unknown, { uid }: Member): string {
  try {
    return decodeURIComponent(desensitize(decodeURIComponent(text(masked)), String(uid)))
  }
  catch {
    return ''
  }
}

const payPasswordRow = (data: Data, { uid }: Member) => data.find(payPasswords, { uid }) ?? data.add(payPasswords, { uid })

export const hasPayPassword = (data: Data, { uid }: Member) => Boolean(data.find(payPasswords, { uid })?.hash)

/**
 * Throws unless the masked pay password is right. The protected action follows in a transaction:
 *
 *   await checkPassport(call, call.params.passport)
 *   return data.whenFree(() => …)
 */
export function checkPassport({ data, use, member }: Call, passport: unknown): Promise<void> {
  const me = signedIn({ member })
  const { uid } = me
  // One at a time, so that parallel requests can't exceed the number of attempts.
  return use(KeyedQueue).run(`passport ${uid}`, async () => {
    const { hash = '', wrong = 0, lockedUntil = 0 } = data.find(payPasswords, { uid }) ?? {}
    if (!hash)
      throw new Refusal('您还未设置支付密码')
    if (lockedUntil > now())
      throw new Refusal(`支付密码错误次数过多，请${Math.ceil((lockedUntil - now()) / 60)}分钟后再试`)
    const isRight = await isPassword(unmasked(passport, me), hash)
    const left = isRight ? TRIES : TRIES - wrong - 1
    await data.whenFree(() => data.change(payPasswords, { uid }, left ? { wrong: TRIES - left } : { wrong: 0, lockedUntil: now() + LOCKED_SECONDS }))
    if (!isRight)
      throw new Refusal(left ? `支付密码错误，还可以输入${left}次` : `支付密码错误次数过多，请${LOCKED_SECONDS / 60}分钟后再试`)
  })
}

/** Allows the member to set a new pay password for a while, after they have verified their identity. */
export function openPayPassword(data: Data, member: Member) {
  payPasswordRow(data, member)
  data.change(payPasswords, { uid: member.uid }, { openUntil: now() + OPEN_SECONDS })
}

/** Revokes that permission after a payment, which also verifies the member but isn't meant to change the password. */
export const closePayPassword = (data: Data, { uid }: Member) => data.change(payPasswords, { uid }, { openUntil: 0 })

export async function setPayPassword(data: Data, member: Member, masked: unknown) {
  const digits = unmasked(masked, member)
  const error = payPasswordError(digits)
  if (error)
    throw new Refusal(error)
  const hashed = await hashPassword(digits)
  await data.whenFree(() => {
    const { uid, hash, openUntil } = payPasswordRow(data, member)
    if (hash && openUntil < now())
      throw new Refusal('请先验证身份', { redirect: 'back' })
    data.change(payPasswords, { uid }, { hash: hashed, wrong: 0, lockedUntil: 0, openUntil: 0 })
  })
}
