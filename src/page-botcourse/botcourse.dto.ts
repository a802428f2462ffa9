import type { CourseBody, CourseKind } from '@/components/forms/MediaRows/mediaRows.dto'

export interface BotCourse {
  id: number
  title: string
  /** path on the server */
  cover: string
  /** full address of the cover */
  cover_url: string
  item_count: number
}

export interface BotPlan {
  /** "pro", or any other value for the basic plan */
  plan_level: string
  /** maximum number of courses, and of groups for each course; 0 for no limit */
  quota: { course: number, group: number }
}

export interface BotCourseOverview extends BotPlan {
  /** 0: the site doesn't offer recorded courses */
  enabled: number
  /** 0: the member has no bot subscription */
  is_active: number
  courses: BotCourse[]
  usage: { course: number }
  /** yuan */
  pricing: { monthly: number, yearly: number, yearly_pro: number }
}

/** An item of a course, in requests and replies. */
export interface BotCourseItem {
  type: CourseKind
  /** files are given by their paths on the server */
  body: CourseBody
  /** 1: the item is also sent as a teaser between the full rounds */
  is_teaser: number
  /** Texts with "group_import" are HTML, those with "manual" are plain text. */
  src: 'manual' | 'group_import'
  /** id of the imported chat message, 0 for none */
  src_msg_id: number
}

export interface ShownItem extends Omit<BotCourseItem, 'body'> {
  /** some servers send JSON text, or only the text of a text item */
  body: CourseBody | string
  /** full addresses of the files */
  display: { url: string, poster: string }
}

export interface CourseSchedule {
  /** 1 (Monday) to 7 (Sunday), joined by "," */
  weekdays: string
  /** for example "08:00" */
  start_time: string
  /** seconds between two items */
  interval_sec: number
  /** "full_round": every round has the whole course; "teaser": only the first one, the others have only the teasers */
  loop_mode: 'full_round' | 'teaser'
  loop_count: number
  /** minutes between two rounds */
  loop_interval_min: number
  target_gids: number[]
  enabled: number
}

export interface BotCourseDetail extends Pick<BotCourse, 'title' | 'cover' | 'cover_url'> {
  items: ShownItem[]
  /** some servers send the groups as JSON text */
  schedule?: Omit<CourseSchedule, 'target_gids'> & { target_gids: number[] | string }
}

export type PrimeStatus = 'primed' | 'already_materialized' | 'repaired_partial' | 'recovered_due' | 'scheduled' | 'not_ready' | 'gated_due' | 'backlog_blocked' | 'disabled'

/** The reply to saving a schedule. */
export interface SavedSchedule {
  prime_status: PrimeStatus
  /** seconds, 0 for never */
  next_round_at: number
  server_now: number
}

export interface BotCourseGroup {
  id: number
  name: string
  is_founder: number
  is_manager: number
}

export interface GroupMessagePreview {
  id: number
  type: CourseKind
  preview: string
  nickname: string
  /** seconds */
  dateline: number
}

export interface GroupMessages {
  messages: GroupMessagePreview[]
  has_more: boolean
}
