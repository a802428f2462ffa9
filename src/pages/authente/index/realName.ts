import type { RealNameRecord, RealNameInfo } from './authente.dto'

export const defaultInfo: RealNameInfo = { title: '实名认证', verify: { id: 0 } }

export const accountLimit = ({ idcard_max_verified_accounts: limit = 0 }: RealNameInfo): number => limit > 0 ? limit : 3

/** Hides all but the end of the number. */
export const hiddenNumber = (idcard = '') => '*'.repeat(12) + idcard.slice(14)

/** The state of the review as text. */
export function stateText({ status, checknote = '' }: Partial<RealNameRecord>): string {
  if (status === 0)
    return '认证信息审核中，请耐心等待'
  return status === 1 ? '恭喜您，实名认证已通过！' : `审核未通过：${checknote}`
}

export function formatFeeText(fee: number): string {
  return fee > 0 ? `${Number(fee.toFixed(2))}元` : '免费'
}

/** The duration in seconds of one loop of the notice. */
export function noticeDuration(speed = 0): number {
  return speed > 0 ? Math.min(120, Math.max(3, speed)) : 15
}
