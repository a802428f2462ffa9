import type { Member } from './data/members'
import type { Data } from './database'
import { settingsOf } from './data/members'
import { Refusal } from './routing'

/** Whatever spends money or takes it out. */
const closed = /^(?:credit\/(?:pay|credit1Pay|networkPointsPay|submit|combinedSubmit|recharge|transfer|cash|commission|exchange\w*)|redpacket\/.+|member\/vip|cutenumber\/create)$/

/** Throws for what a member in teenager mode may only look at. */
export function checkTeenager(data: Data, { uid }: Member, route: string) {
  if (closed.test(route) && settingsOf(data, uid).teenager)
    throw new Refusal('青少年模式已开启，暂不能使用该功能')
}
