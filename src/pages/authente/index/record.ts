import type { AuthNotice } from '@/core/record'

export type Requirement = 'realname' | 'idcard' | 'idcardz' | 'idcardf' | 'idcards'

/** What the member has handed in. */
export interface RealNameRecord {
  /** 0 for none */
  id: number
  /** 0 in review, 1 passed, else refused */
  status: number
  name: string
  idcard: string
  idcardz: string
  idcardf: string
  idcards: string
  idcardz_url: string
  idcardf_url: string
  idcards_url: string
  /** why it was refused */
  checknote: string
  checktime: string
  addtime: string
}

/** The reply of "authentication". */
export interface RealNameInfo {
  title: string
  requires?: Requirement[]
  /** how many accounts one ID number may verify */
  idcard_max_verified_accounts?: number
  /** a member at risk shows their face before anything counts */
  need_video_auth?: boolean
  edit_realname?: string
  edit_idcard?: string
  /** 1 once the fee of the face check is paid */
  video_auth_fee_paid?: number
  /** a decided record may be handed in again */
  reverify?: boolean
  verify: Partial<RealNameRecord>
  authNotice?: AuthNotice
}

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
