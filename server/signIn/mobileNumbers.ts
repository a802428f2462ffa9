import type { Data } from '../base/database'
import type { Member } from '../data/members'
import { members } from '../data/members'
import { text } from '../routing'

export const MAINLAND_REGCODE = '86'

/** A mobile number as it is stored: without the "+86" or "0" that members may type before mainland numbers. */
export function mobileOf(name: string, regcode: string): string {
  return regcode === MAINLAND_REGCODE ? name.replace(/^\+?(?:86)?0?(?=1\d{10}$)/, '') : name
}

export const isMobile = (mobile: string, regcode: string) => /^\d{1,4}$/.test(regcode)
  && (regcode === MAINLAND_REGCODE ? /^1\d{10}$/ : /^(?:\d{7,10}|1\d{10})$/).test(mobileOf(mobile, regcode))

/** Shows only the first three and the last four digits. */
export const maskedMobile = (mobile: string) => mobile && `${mobile.slice(0, 3)}****${mobile.slice(-4)}`

export const regcodeOf = (params: Record<string, unknown>) => text(params.regcode) || MAINLAND_REGCODE

/** The key of a verification code: the number with its calling code. */
export const codeRecipient = (mobile: string, regcode: string) => `+${regcode} ${mobileOf(mobile, regcode)}`

export function findByMobile(data: Data, name: string, regcode: string): Member | undefined {
  const mobile = mobileOf(name, regcode)
  return mobile ? data.find(members, { mobile, regcode }) : undefined
}

export function findByName(data: Data, name: string, regcode: string): Member | undefined {
  return findByMobile(data, name, regcode) ?? (name ? data.find(members, { userid: name }) : undefined)
}
