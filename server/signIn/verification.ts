import type { Member } from '../data/members'
import type { Call } from '../routing'
import { isPassword } from '../base/passwords'
import { Refusal, text } from '../routing'
import { Codes } from './codes'
import { Guesses } from './guesses'
import { recipient } from './numbers'
import { SliderChecks } from './slider/checks'

/** Whose slider check counts: the member's, or that of a visitor's sign-in page. */
export const checkKeyOf = ({ member, params }: Call) => member ? `member ${member.uid}` : text(params.authkey)

export function sendCode(call: Call, mobile: string, regcode: string) {
  const to = recipient(mobile, regcode)
  // A page shows the check once, and a password reset asks without it.
  if (!call.use(SliderChecks).spendPass(checkKeyOf(call)) && !call.use(Codes).allowUnchecked(to, call.address))
    throw new Refusal('获取验证码过于频繁，请稍后再试')
  call.use(Codes).send(to)
}

/** Whether this is the code that was sent to the number; it works once. */
export function isSentCode({ use, address }: Call, mobile: string, regcode: string, code: unknown): boolean {
  const to = recipient(mobile, regcode)
  const right = use(Guesses).begin(`code ${to}`, address)
  const isRight = use(Codes).redeem(to, text(code))
  if (isRight)
    right()
  return isRight
}

export async function isPasswordOf({ use, address }: Call, member: Member | undefined, password: string): Promise<boolean> {
  const right = use(Guesses).begin(member ? `password ${member.uid}` : '', address)
  const isRight = member !== undefined && await isPassword(password, member.password)
  if (isRight)
    right()
  return isRight
}
