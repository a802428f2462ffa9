import type { CandidatesPage } from '@/composables/useFriendCandidates'

/** A friend who can be put into a label. */
export interface CandidateRow {
  fuid: number
  letter: string
  remark: string
  nickname: string
}

/** A page of "friendlabel/candidates"; what concerns the label comes with the first one. */
export interface LabelCandidatesReply extends CandidatesPage<CandidateRow> {
  label?: { name: string, system_key?: string }
  selected_fuids?: number[]
  /** friends who have a label already */
  labelled_fuids?: number[]
  selected_rows?: CandidateRow[]
}
