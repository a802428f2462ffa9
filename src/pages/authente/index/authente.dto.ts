import type { AuthNotice } from '@/core/configuration.dto'

export type Requirement = 'realname' | 'idcard' | 'idcardz' | 'idcardf' | 'idcards'

/** The data that the member has submitted. */
export interface RealNameRecord {
  /** 0 for none */
  id: number
  /** 0 in review, 1 approved, anything else rejected */
  status: number
  name: string
  idcard: string
  idcardz: string
  idcardf: string
  idcards: string
  idcardz_url: string
  idcardf_url: string
  idcards_url: string
  /** the reason for a rejection */
  checknote: string
  checktime: string
  addtime: string
}

/** The reply of "authentication". */
export interface RealNameInfo {
  title: string
  requires?: Requirement[]
  /** number of accounts that may be verified with the same document */
  idcard_max_verified_accounts?: number
  /** the member is considered a risk and has to pass the face check first */
  need_video_auth?: boolean
  edit_realname?: string
  edit_idcard?: string
  /** 1 if the fee for the face check is paid */
  video_auth_fee_paid?: number
  /** the member may submit new data after a decision */
  reverify?: boolean
  verify: Partial<RealNameRecord>
  authNotice?: AuthNotice
}
