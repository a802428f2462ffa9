/** How the members of a group earn points and what they get for them. */
export interface PointsRules {
  status: boolean
  /** for one sign-in, and what each further day in a row adds to it */
  daily_basic_points: number
  daily_check_in_points: number
  /** the most that one sign-in brings */
  highest_day_points: number
  /** for one message, and the most of one day */
  speech_reward_points: number
  speech_limit_points: number
  invite_friends_points: number
  /** points that a member may exchange in one day */
  exchange_rate_limit: number
  /** points for one flow ticket and for one yuan, 0 when they can't be had */
  exchange_rate_credit1: number
  exchange_rate_credit2: number
  /** flow tickets and yuan that are left to exchange for */
  credit1: number
  credit2: number
}

export interface PointsRulesReply {
  type: 'success'
  /** the page's, if the server has one for it */
  title?: string
  rules: PointsRules
  /** the member manages the group */
  isAdmin: boolean
}

export interface SignReply {
  type: 'success'
  signedToday: boolean
  /** in a row */
  signDays: number
  /** what this sign-in has brought */
  points?: number
}

export interface PointsLogEntry {
  id?: number
  /** below zero for a loss */
  points: number
  remark: string
  /** seconds */
  addtime: number
}

export interface PointsLogReply {
  type: 'success'
  list: PointsLogEntry[]
  total: number
  userInfo: { avatar: string, points: number }
}

export interface PointsMember {
  uid: number
  nickname: string
  avatar: string
  points: number
}

export interface PointsMembersReply {
  type: 'success'
  list: PointsMember[]
  page: number
  pageSize: number
  total: number
}
