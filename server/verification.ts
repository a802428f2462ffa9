import type { Call } from './routing'
import { recipient } from './numbers'
import { Refusal, text } from './routing'

/** Whose slider check counts: the member's, or that of a visitor's sign-in page. */
export const checkKeyOf = ({ member, params }: Call) => member ? `member ${member.uid}` : text(params.authkey)

export function sendCode(call: Call, mobile: string, regcode: string) {
  const { sliders, codes } = call.server
  const to = recipient(mobile, regcode)
  // A password reset asks without the check, and its request looks like any other.
  if (!sliders.hasPassed(checkKeyOf(call)) && !codes.allowUnchecked(to))
    throw new Refusal('获取验证码过于频繁，请稍后再试')
  codes.send(to)
}
