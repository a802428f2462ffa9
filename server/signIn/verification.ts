/*
 * Sends verification codes and checks codes and passwords. Sending has to pass two rate limits
 * first. Both checks begin an attempt in FailedAttempts, compare, and call the function that begin
 * returned only on success. Codes are stored and redeemed under the result of codeRecipient, so
 * both sides must derive it alike.
 */
import { isPassword } from '../base/passwords'
import type { Limit } from '../base/rateLimiter'
import { RateLimiter } from '../base/rateLimiter'
import type { Member } from '../data/members'
import type { Call } from '../routing'
import { Refusal, text } from '../routing'
import { FailedAttempts } from './failedAttempts'
import { codeRecipient } from './mobileNumbers'
import { VerificationCodes } from './verificationCodes'

/** Messages cost money and disturb their receivers. Many people may share one address, such as those of an office. */
const limitPerNumber: Limit = { max: 10, minutes: 60 }
const limitPerAddress: Limit = { max: 100, minutes: 60 }

export function sendCode({ use, address }: Call, mobile: string, regcode: string) {
  const to = codeRecipient(mobile, regcode)
  // The number is checked first: once it is refused, the address limit isn't consulted and no code
  // is made.
  if (!use(RateLimiter).allow(`codes to ${to}`, limitPerNumber) || !use(RateLimiter).allow(`codes from ${address}`, limitPerAddress))
    throw new Refusal('获取验证码过于频繁，请稍后再试')
  use(VerificationCodes).send(to)
}

/** Whether this code was sent to the number. A code works once. */
export function isSentCode({ use, address }: Call, mobile: string, regcode: string, code: unknown): boolean {
  const to = codeRecipient(mobile, regcode)
  const right = use(FailedAttempts).begin(`code ${to}`, address)
  const isRight = use(VerificationCodes).redeem(to, text(code))
  if (isRight)
    right()
  return isRight
}

export async function isPasswordOf({ use, address }: Call, member: Member | undefined, password: string): Promise<boolean> {
  // Begins before the await, so the attempt is already open while the password is compared.
  // Without a member the result is false and isPassword isn't called.
  const right = use(FailedAttempts).begin(member ? `password ${member.uid}` : '', address)
  const isRight = member !== undefined && await isPassword(password, member.password)
  if (isRight)
    right()
  return isRight
}
