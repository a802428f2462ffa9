/** One of the fans with the widest reach, as the server sends them and the phone keeps them. */
export interface GlobalFansRow {
  uid: number
  /** the number that members show each other */
  userid: string
  nickname: string
  avatar: string
  fans_count: number
  is_friend: boolean
  /** by the member */
  is_following: boolean
  /** the member's own name for them */
  remark: string
  /** 0 and an empty name for none */
  label_id: number
  label_name: string
  regtime: string
  last_online_at: number
  /** changes with anything else in the row */
  row_etag: string
}

/** What a phone needs to know its list for the same as the server's. */
export interface GlobalFansMarks {
  /** sent back to get only what has changed since; empty when the server can't tell that */
  token: string
  revision: string
  rank_uids: number[]
  row_etags: Record<string, string>
  member_cursor: { createtime: number, uid: number }
  login_cursor_id: number
}

export type GlobalFansMode = 'snapshot' | 'delta'

interface GlobalFansSync extends GlobalFansMarks {
  mode: GlobalFansMode
  protocol_version: 1
  /** the phone's list is of no use: only a whole one helps */
  reset_required: boolean
}

export interface GlobalFansSnapshot {
  list: GlobalFansRow[]
  /** of all fans, not only those in the list */
  count: number
  sync: GlobalFansSync
}

export interface GlobalFansDelta {
  upserts: GlobalFansRow[]
  removed_uids: number[]
  count: number
  sync: GlobalFansSync
}
