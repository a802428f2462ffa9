import type { CandidatesPage } from '@/composables/useFriendCandidates'

/** A friend who can be added to a label. */
export interface CandidateRow {
  fuid: number
  letter: string
  remark: string
  nickname: string
}

/** A page of "friendlabel/candidates". Only the first page has the label's own data. */
export interface LabelCandidatesReply extends CandidatesPage<CandidateRow> {
  label?: { name: string, system_key?: string }
  selected_fuids?: number[]
  /** friends who already have a label */
  labelled_fuids?: number[]
  selected_rows?: CandidateRow[]
}
