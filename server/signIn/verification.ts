import type { Member } from '../data/members'
import type { Call } from '../routing'
import { recipient } from './numbers'
import { isPassword } from '../base/passwords'
import { Refusal, text } from '../routing'

/** Whose slider check counts: the member's, or that of a visitor's sign-in page. */
export const checkKeyOf = ({ member, params }: Call) => member ? `member ${member.uid}` : text(params.authkey)

export function sendCode(call: Call, mobile: string, regcode: string) {
  const { sliders, codes } = call.server
  const to = recipient(mobile, regcode)
  // A page shows the check once, and a password reset asks without it.
  if (!sliders.spendPass(checkKeyOf(call)) && !codes.allowUnchecked(to, call.address))
    throw new Refusal('获取验证码过于频繁，请稍后再试')
  codes.send(to)
}

/** Whether this is the code that was sent to the number; it works once. */
export function isSentCode({ server, address }: Call, mobile: string, regcode: string, code: unknown): boolean {
  const to = recipient(mobile, regcode)
  const right = server.guesses.begin(`code ${to}`, address)
  const isRight = server.codes.redeem(to, text(code))
  if (isRight)
    right()
  return isRight
}

export async function isPasswordOf({ server, address }: Call, member: Member | undefined, password: string): Promise<boolean> {
  const right = server.guesses.begin(member ? `password ${member.uid}` : '', address)
  const isRight = member !== undefined && await isPassword(password, member.password)
  if (isRight)
    right()
  return isRight
}
