import type { Moment } from '@/components/moments/moment/moment.dto'
import type { SingleMessage } from '@/shared/chat'

/** The replies of "detect/…". */
export interface DetectPage<Row> {
  title?: string
  list: Row[]
  page: number
}

/** A text that the server's filter has flagged. */
export interface DetectTextRecord {
  id: number
  uid: number
  avatar: string
  nickname: string
  datetime: string
  /** the place of publication as text */
  sourceName: string
  /** "message" for a chat message */
  sourceType: string
  /** the chat message, if the text is one */
  raw?: SingleMessage
  /** opens the source; may be empty */
  url: string
  /** 2 if the text is only suspicious */
  Result: number
  /** the category of the violation as text */
  LabelName: string
  /** 0 until a reviewer has decided */
  status: number
  /** HTML, as it was published */
  input: string
  /** HTML, after filtering */
  filtration: string
}

/** The profile that a member shows to others nearby. */
export interface DetectNearsRecord {
  /** changes each time the member saves the profile */
  id: number
  uid: number
  /** a photo if the member has one, otherwise the avatar */
  avatar: string
  /** the other pictures */
  pics: string[]
  nickname: string
  online: boolean
  /** 1 approved, -1 taken down, 0 in review */
  status: number
  profiles: { title: string, value: string }[]
}

export interface DetectCommentRecord {
  id: number
  uid: number
  avatar: string
  nickname: string
  /** the commented content as text */
  sourceName: string
  /** opens the commented content; may be empty */
  sourceUrl: string
  /** 0 in review, -1 rejected, 1 published */
  status: number
  datetime: string
  /** HTML */
  content: string
}

export interface DetectRows {
  text: DetectTextRecord
  nears: DetectNearsRecord
  moment: Moment
  comment: DetectCommentRecord
}
