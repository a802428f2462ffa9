/** The signed-in member; a visitor has uid 0. */
export interface SessionUser {
  uid: number
  groupid: number
  avatar: string
  token: string
  nickname?: string
  /** the member's socket signature */
  usersign?: string
  /** the member's id on the instant-messaging transport */
  usersid?: string
  session_id?: string
  msn?: string
  wechat_qrcode?: string
}

export interface UserSettings {
  remind_voice: number
  remind_vibrate: number
  post_center: number
  talk_private: number
  validation_apply: number
  allow_search: number
  album_open: number
  language: string
  recommend: boolean
  teenager: number
  auto_join_group: number
  /** The member is shown in the premium network. */
  show_in_crowd?: number
  /** null where the member has none yet */
  text_size?: string | null
}
