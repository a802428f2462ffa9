export type { CourseBody, CourseKind } from '@/components/forms/MediaRows/mediaRows.dto'

export interface CourseItem {
  id?: number | `tmp_${number}`
  type: string
  /** an object, its JSON text, or just the text or URL */
  body: unknown
  /** the author, with nickname and avatar at that time */
  snapshot_uid: number
  snapshot_nickname: string
  snapshot_avatar: string
  /** seconds; when it was sent in the chat, 0 for entries written for the course */
  msg_dateline: number
}

interface CourseRow {
  id: number
  title: string
  cover: string
  creator_name: string
  /** seconds */
  dateline: number
  can_edit: boolean
}

export interface CourseListReply {
  type: 'success'
  /** title of the page, if the server sends one */
  title?: string
  courses: CourseRow[]
  isManager: boolean
}

export interface CourseReply {
  type: 'success'
  course: { title: string, cover: string, cover_path: string }
  items: CourseItem[]
  canEdit: boolean
}

/** The course is only for members of its group. Others can ask the lecturer for access. */
export interface CourseRefusal {
  type: 'error'
  errcode: 'course_share_member_only'
  lecturer_uid?: number
}

/** A message of the group's chat that can become an entry. */
export interface ChatEntry extends CourseItem {
  id: number
  /** seconds */
  dateline: number
  /** the author, where the server sends no snapshot */
  nickname?: string
  avatar?: string
}

export interface ChatPreviewReply {
  type: 'success'
  messages: ChatEntry[]
  has_more: boolean
}

export interface SavedCourse {
  type: 'success'
  id: number
}

export interface ImportedReply {
  type: 'success'
  imported?: number
}
