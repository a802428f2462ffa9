/** How members of a group earn and exchange points. */
export interface PointsRules {
  status: boolean
  /** points for a daily sign-in, and the increase for each consecutive day */
  daily_basic_points: number
  daily_check_in_points: number
  /** maximum points for one sign-in */
  highest_day_points: number
  /** points for a message, and their maximum per day */
  speech_reward_points: number
  speech_limit_points: number
  invite_friends_points: number
  /** points that a member may exchange in one day */
  exchange_rate_limit: number
  /** price in points of one flow ticket and of one yuan, 0 when not available */
  exchange_rate_credit1: number
  exchange_rate_credit2: number
  /** flow tickets and yuan still available for exchange */
  credit1: number
  credit2: number
}

export interface PointsRulesReply<Rules = PointsRules> {
  type: 'success'
  /** title of the page, if the server sends one */
  title?: string
  rules: Rules
  /** the member manages the group */
  isAdmin: boolean
}

export interface SignReply {
  type: 'success'
  signedToday: boolean
  /** consecutive days */
  signDays: number
  /** points earned by this sign-in */
  points?: number
}

export interface PointsLogEntry {
  id?: number
  /** negative when points were deducted */
  points: number
  remark: string
  /** seconds */
  addtime: number
}

export interface PointsLogReply {
  type: 'success'
  list: PointsLogEntry[]
  total: number
  userInfo?: { avatar: string, points: number }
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
