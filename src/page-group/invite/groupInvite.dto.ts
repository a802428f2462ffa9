/** An inviter in the ranking, or an invited member. */
export interface InviteRow {
  /** only of an inviter */
  uid?: number
  avatar: string
  nickname: string
  /** number of invited members */
  count?: number
  invite_source_text?: string
  jointime?: string
}

/** Reply of "group/invite". Any `code` other than 0 is an error. */
export interface GroupInviteReply {
  code?: number
  msg: string
  data?: {
    /** the viewer may see the ranking */
    is_manager?: boolean
    /** the inviter of the listed members */
    userInfo?: { uid: number, avatar: string, nickname: string }
    invite_count?: number
    list: InviteRow[]
    pagesize?: number
    has_more?: 0 | 1
  }
}
