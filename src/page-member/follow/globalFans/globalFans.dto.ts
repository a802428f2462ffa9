/** One of the fans with the widest reach. Servers send this record, and the app stores it. */
export interface GlobalFansRow {
  uid: number
  /** the account number that members see */
  userid: string
  nickname: string
  avatar: string
  fans_count: number
  is_friend: boolean
  /** The member follows this fan. */
  is_following: boolean
  /** the member's own name for this fan */
  remark: string
  /** 0 and an empty name for none */
  label_id: number
  label_name: string
  regtime: string
  last_online_at: number
  /** changes with any other field */
  row_etag: string
}

/** The state of a list, by which the app and the server can tell whether theirs are the same. */
export interface GlobalFansSyncState {
  /** sent back to get only later changes; empty if the server can't provide them */
  token: string
  revision: string
  rank_uids: number[]
  row_etags: Record<string, string>
  member_cursor: { createtime: number, uid: number }
  login_cursor_id: number
}

export type GlobalFansMode = 'snapshot' | 'delta'

interface GlobalFansSync extends GlobalFansSyncState {
  mode: GlobalFansMode
  protocol_version: 1
  /** The stored list is invalid, and a snapshot is required. */
  reset_required: boolean
}

export interface GlobalFansSnapshot {
  list: GlobalFansRow[]
  /** number of all fans, not only of the list */
  count: number
  sync: GlobalFansSync
}

export interface GlobalFansDelta {
  upserts: GlobalFansRow[]
  removed_uids: number[]
  count: number
  sync: GlobalFansSync
}
