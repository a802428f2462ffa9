import type { CourseBody, CourseKind } from '@/components/forms/MediaRows/mediaRows.dto'

export interface BotCourse {
  id: number
  title: string
  /** the path that is sent, and the address that is shown */
  cover: string
  cover_url: string
  item_count: number
}

export interface BotPlan {
  /** "pro", else the basic one */
  plan_level: string
  /** most courses, and most groups for each; 0 for no limit */
  quota: { course: number, group: number }
}

export interface BotCourseOverview extends BotPlan {
  /** 0: the site relays no courses */
  enabled: number
  /** 0: the member has no assistant */
  is_active: number
  courses: BotCourse[]
  usage: { course: number }
  /** yuan */
  pricing: { monthly: number, yearly: number, yearly_pro: number }
}

/** A piece of a course, as both sides send it. */
export interface BotCourseItem {
  type: CourseKind
  /** with the paths of its files */
  body: CourseBody
  /** 1: also sent on its own between the rounds */
  is_teaser: number
  /** A text from the chat is HTML, one that was typed isn't. */
  src: 'manual' | 'group_import'
  /** 0 for what doesn't come from the chat */
  src_msg_id: number
}

export interface ShownItem extends Omit<BotCourseItem, 'body'> {
  /** some sites send its JSON text, or the bare text of an item that is one */
  body: CourseBody | string
  /** the addresses of its files */
  display: { url: string, poster: string }
}

export interface CourseSchedule {
  /** joined by ",", 1 for Monday to 7 for Sunday */
  weekdays: string
  /** like "08:00" */
  start_time: string
  /** seconds between two items */
  interval_sec: number
  /** every round is the whole course; or only the first, and the others are its teasers */
  loop_mode: 'full_round' | 'teaser'
  loop_count: number
  /** minutes from one round to the next */
  loop_interval_min: number
  target_gids: number[]
  enabled: number
}

export interface BotCourseDetail extends Pick<BotCourse, 'title' | 'cover' | 'cover_url'> {
  items: ShownItem[]
  /** some sites send the groups as JSON text */
  schedule?: Omit<CourseSchedule, 'target_gids'> & { target_gids: number[] | string }
}

export type PrimeStatus = 'primed' | 'already_materialized' | 'repaired_partial' | 'recovered_due' | 'scheduled' | 'not_ready' | 'gated_due' | 'backlog_blocked' | 'disabled'

/** What the relay makes of a schedule. */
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
