import { mainland } from './callingCodes'

/** A mainland mobile number. */
const mobile = /^\+?(?:86)?0?1\d{10}$/
const overseas = /^\d{7,10}$/
const account = /^\w{6,15}$/
const words = /^[a-z\d]+(?:[_|.][a-z\d]+)*$/i
const domain = /^[a-z\d]+(?:[_|.][a-z\d]+)*\.[a-z]{2,3}$/i

export const isAccountName = (name: string) => account.test(name)

/** Numbers outside mainland China have many formats, so only their length is checked. */
export function isMobileNumber(name: string, regcode: string): boolean {
  return mobile.test(name) || (regcode !== mainland.code && overseas.test(name))
}

export function isEmail(name: string): boolean {
  const [local = '', host = '', ...more] = name.split('@')
  return !more.length && words.test(local) && domain.test(host)
}
