import type { Moment } from '@/components/moments/moment/moment.dto'
import type { SingleMessage } from '@/shared/chat'

/** The replies of "detect/…". */
export interface DetectPage<Row> {
  title?: string
  list: Row[]
  page: number
}

/** A text in which the server has found something. */
export interface DetectTextRecord {
  id: number
  uid: number
  avatar: string
  nickname: string
  datetime: string
  /** where it was published, in words */
  sourceName: string
  /** "message" for a chat message */
  sourceType: string
  /** of a chat message */
  raw?: SingleMessage
  /** leads to the source, may be empty */
  url: string
  /** 2 for a suspicion */
  Result: number
  /** what sort of text it seems to be */
  LabelName: string
  /** 0 until a reviewer has decided */
  status: number
  /** HTML, as it was published */
  input: string
  /** HTML, without what the server found */
  filtration: string
}

/** What a member shows to others nearby. */
export interface DetectNearsRecord {
  /** A profile that is saved anew gets another one. */
  id: number
  uid: number
  /** the portrait, if there is one */
  avatar: string
  /** the other pictures */
  pics: string[]
  nickname: string
  online: boolean
  /** 1 approved, -1 taken down, 0 waiting */
  status: number
  profiles: { title: string, value: string }[]
}

export interface DetectCommentRecord {
  id: number
  uid: number
  avatar: string
  nickname: string
  /** what it stands below, in words */
  sourceName: string
  /** leads there, may be empty */
  sourceUrl: string
  /** 0 waiting, -1 refused, 1 published */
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
