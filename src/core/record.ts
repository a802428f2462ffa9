import type { ContactRow } from './contactsCompact'

export interface SocketOptions {
  /** "local", "tim" or, for the event-based protocol, anything else */
  type: string
  server: string
}

export interface NavRow {
  key: string
  name: string
  icon?: string
  acticon?: string
  url?: string
  [field: string]: unknown
}

/** A strip above the real-name page. */
export interface AuthNotice {
  enable?: boolean
  text?: string
  /** "vertical", else sideways */
  dir?: string
  /** seconds of one pass */
  speed?: number
  /** an icon name */
  icon?: string
}

export interface SystemConfig {
  name: string
  logo: string
  /** on also as "on" and "yes" */
  iosProductPaymentDisabled: boolean | number | string
  siteroot: string
  socket: SocketOptions
  splash: string
  /** milliseconds, 0 for none */
  splashTimeout: number
  client: { upgrade: boolean, version: string, upgradeurl: string }
  agreement: string
  privacy: string
  defaultimg: string
  outershare: boolean
  releasedate: number
  groupswitch: boolean
  creditswitch: boolean
  runshow: {
    type: string
    /** the addresses of its pictures, or of its video */
    data: string[]
    tabbar: NavRow[]
    button: { text: string, url: string, style: string }
  }
  auditmode: { status: boolean, login?: string }
  closesystem?: boolean
  closetext?: string
  inwechat?: boolean
  locationByWeb?: boolean
  mpsRecordNo?: string
  authNotice?: AuthNotice
}

export interface StyleConfig {
  navbg?: string
  footbg?: string
  actcolor?: string
  link?: string
  chatbg?: string
  active?: string
  textSize?: string
  groupNameColor?: string
  actrgb?: string
}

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

/** The reply of "appconfig", and the record that the configuration cache keeps. */
export interface AppConfigReply {
  system: Omit<SystemConfig, 'auditmode'> & {
    /** some servers say in one word that it is off */
    auditmode: SystemConfig['auditmode'] | false
  }
  style: StyleConfig
  langs?: Record<string, string>
  member: SessionUser
  userset?: UserSettings
  [field: string]: unknown
}

/** What a server may leave to the app's own settings. */
export type Sparse<T> = T extends readonly unknown[] ? T : T extends object ? { [Name in keyof T]?: Sparse<T[Name]> } : T

/** A reply that speaks to the member; a reply without `message` and `type` is data. */
export interface ServerReply {
  /** a text; on some successes the payload */
  message?: unknown
  /** "success", "error", "redirect" or "loading" */
  type?: string
  /** "back", "home", "login", or a route or link to open after the message */
  redirect?: string
  /** with the type "redirect": a link to open at once */
  url?: string
  error_code?: string
  kefu_url?: string
  [field: string]: unknown
}

export interface UploadResult {
  /** where the server stored the file */
  path: string
  url: string
  /** the id of a video */
  vid?: number
  /** the address of a picture that the server has drawn of it */
  poster?: string
}

/** A request for a member's phone or WeChat number, or the answer to one. */
export interface ContactExchangeValue {
  /** "phone" or "wechat" */
  exchange_type: string
  message: string
  requester_uid: number
  requester_name: string
  target_name: string
  /** "accept" or "reject" once answered */
  action: string
  /** "pending", "accepted" or "rejected" */
  status: string
  contact_info: string
  requester_contact_info: string
  receiver_contact_info: string
}

/** A step of a recommendation, or of an order for new acquaintances. */
export interface TaskNotice {
  task_id: number
  /** 1 traced recommendation, 2 random recommendation */
  task_type: number
  requester_uid: number
  requester_name: string
  message: string
  /** 2 confirmed; 3 to 5 can't be confirmed any more */
  task_status: number
  task_status_text: string
  task_name: string
  user_nickname: string
  progress_tag: string
  status_text: string
  /** the screenshot is there */
  has_shot: number
  time_assign_text: string
  time_submit_text: string
  time_finish_text: string
}

/** An operator offers to look after the member. */
export interface OperatorInvite {
  action: string
  invite_id: number
  operator_uid: number
  binding_id: number
  operator_nickname: string
  operator_grade: string
  /** "pending", "accepted", "rejected"; anything else has expired */
  status: string
  message: string
}

export interface CardValues {
  contact_exchange_request: ContactExchangeValue
  contact_exchange_reply: ContactExchangeValue
  task_notification: TaskNotice
  friend_request_notice: TaskNotice
  advertiser_audit_notice: TaskNotice
  operator_invite: OperatorInvite
}

export type CardType = keyof CardValues

export interface FriendRow extends Partial<ContactRow> {
  fuid: number
  /** the friend's own name */
  nickname?: string
}

export interface FriendGroup {
  letter?: string
  list: FriendRow[]
}

/** The reply of "friend". */
export interface FriendListReply {
  data: FriendGroup[]
  totals: number
}
