/** A row of the ranking, or of the members whom somebody has brought in. */
export interface InviteRow {
  uid: number
  avatar: string
  nickname: string
  /** members brought in */
  count?: number
  invite_source_text?: string
  jointime?: string
}

/** Reply of "group/invite"; anything but the code 0 is a refusal. */
export interface GroupInviteReply {
  code?: number
  msg: string
  data?: {
    /** may see the ranking */
    is_manager?: boolean
    /** whose list it is */
    userInfo?: { uid: number, avatar: string, nickname: string }
    invite_count?: number
    list: InviteRow[]
    pagesize?: number
    has_more?: 0 | 1
  }
}
