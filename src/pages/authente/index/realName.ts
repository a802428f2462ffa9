import type { RealNameRecord, RealNameInfo } from './authente.dto'

export const defaultInfo: RealNameInfo = { title: '实名认证', verify: { id: 0 } }

export const accountLimit = ({ idcard_max_verified_accounts: limit = 0 }: RealNameInfo): number => limit > 0 ? limit : 3

/** Only the end of the number can be read. */
export const hiddenNumber = (idcard = '') => '*'.repeat(12) + idcard.slice(14)

/** How the review stands. */
export function stateText({ status, checknote = '' }: Partial<RealNameRecord>): string {
  if (status === 0)
    return '认证信息审核中，请耐心等待'
  return status === 1 ? '恭喜您，实名认证已通过！' : `审核未通过：${checknote}`
}

export function formatFeeText(fee: number): string {
  return fee > 0 ? `${Number(fee.toFixed(2))}元` : '免费'
}

/** Seconds that a notice takes to pass by. */
export function noticeDuration(speed = 0): number {
  return speed > 0 ? Math.min(120, Math.max(3, speed)) : 15
}
