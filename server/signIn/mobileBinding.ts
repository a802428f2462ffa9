import type { Member } from '../data/members'
import { changeMember } from '../data/members'
import type { Call } from '../routing'
import { Refusal, success, text } from '../routing'
import { findByMobile, isMobile, mobileOf, regcodeOf } from './mobileNumbers'
import { isSentCode } from './verification'

/** The number that the member wants to bind, if no account has it yet. */
export function freeMobile({ params, data }: Call, member: Member): string {
  const regcode = regcodeOf(params)
  const mobile = mobileOf(text(params.mobile), regcode)
  if (!isMobile(mobile, regcode))
    throw new Refusal('新手机号格式不正确')
  const owner = findByMobile(data, mobile, regcode)
  if (owner)
    throw new Refusal(owner.uid === member.uid ? '该手机号就是您当前绑定的号码' : '该手机号已被其他账号绑定')
  return mobile
}

/** Accepts the old number with or without its country code. */
function isOwnMobile(member: Member, typed: string): boolean {
  return mobileOf(typed, member.regcode) === member.mobile || typed.replace(/^\+/, '') === member.regcode + member.mobile
}

/** Binds the number, and sets the hashed password for members who have none yet. */
export function bindMobile(call: Call, member: Member, password?: string) {
  const { params, data } = call
  if (member.mobile && !isOwnMobile(member, text(params.oldmobile)))
    throw new Refusal('原手机号不正确')
  const mobile = freeMobile(call, member)
  const regcode = regcodeOf(params)
  if (!isSentCode(call, mobile, regcode, params.verifycode))
    throw new Refusal('验证码错误或已失效')
  changeMember(data, member, { mobile, regcode, ...password && { password } })
  return success('绑定成功')
}
