import type { AuthNotice } from '@/core/configuration.dto'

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
