import type { Data } from '../base/database'
import type { Member } from '../data/members'
import { settingsOf } from '../data/members'
import { Refusal } from '../routing'

/** Whatever moves money, however it is asked for. */
const payments = /^(?:credit\/(?:pay|credit1Pay|networkPointsPay|submit|combinedSubmit|exchange\w*)|cutenumber\/create|follow\/autoFollow|group\/(?:expose|refresh|top)|passcode\/recharge|redpacket\/(?:grab|fudaiDraw))$/

/** The same, where a GET only shows what there is to fill in. */
const forms = /^(?:credit\/(?:recharge|transfer|cash|commission)|redpacket\/.+|member\/vip)$/

export const isTeenager = (data: Data, uid: number) => settingsOf(data, uid).teenager === 1

/** Throws for what a member in teenager mode may only look at. */
export function checkTeenager(data: Data, { uid }: Member, route: string, method: string) {
  const isClosed = payments.test(route) || (method !== 'GET' && forms.test(route))
  if (isClosed && isTeenager(data, uid))
    throw new Refusal('青少年模式已开启，暂不能使用该功能')
}
