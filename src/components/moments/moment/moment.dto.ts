import type { ShareInfo } from '@/core/shareInfo'

/** The place that a moment names. */
export interface MomentPlace {
  /** 1 if the place is shown */
  status: 0 | 1
  name: string
  address: string
  latitude: number
  longitude: number
  /** as text; may be empty */
  distance: string
}

interface Praiser {
  uid: number
  nickname: string
}

/** The newest comment, as lists show it. */
export interface LatestComment {
  /** 0 for none */
  id: number
  uid: number
  nickname: string
  avatar: string
  content: string
  datetime: string
  praised: boolean
}

/** A post of a member. */
export interface Moment {
  /** 0 for an empty record */
  id: number
  uid: number
  nickname: string
  avatar: string
  /** the author's tags */
  profiles: string[]
  /** the author's signature */
  bio: string
  /** HTML */
  content: string
  /** see `normalizePics` for the other forms */
  pics: unknown
  /** height divided by width of a single picture or of the poster; reserves the space before it loads */
  shape?: number
  /** id of the video; 0 for none */
  vid: number
  poster: string
  position: MomentPlace
  tags: string[]
  datetime: string
  /** -1 rejected, 0 in review, 1 published, 2 pinned */
  status: number
  /** 1 if it is shown in the square, 0 if only friends see it */
  insquare: number
  /** number of likes as text, such as "1.2万" */
  praise: string
  praised: boolean
  /** the members who like it, by uid */
  pralog: Record<string, Praiser>
  comment: number
  comments: LatestComment
  /** address of the moment's own page, for sharing */
  url: string
  /** the author's category */
  cid: number
  collected?: boolean
  /** The viewer may delete it and its comments. */
  ismanager?: boolean
  views?: number
  /** a badge before the name */
  level?: string
  /** name of the author's region */
  location?: string
}

export interface MomentReply {
  id: number
  uid: number
  nickname: string
  avatar: string
  content: string
  datetime: string
}

/** A comment on a moment or a short video, with its replies. */
export interface MomentComment extends MomentReply {
  /** number of likes as text */
  praise: string
  praised: boolean
  /** number of replies */
  comment: number
  comments: MomentReply[]
}

/** A category by which members sort their own moments. */
export interface MomentCategory {
  id: number
  name: string
}

/** The data that the share sheet needs. */
export interface MomentShareInfo extends ShareInfo {
  /** the pictures as a JSON list */
  pics: string
  albumId: number
  fromUser: string
  momentNick: string
}

/** The card for a shared moment in a chat. */
export interface MomentShareCard extends Omit<MomentShareInfo, 'summary' | 'memberAvatars'> {
  desc: string
  extra: 'share-moment-card'
  style: 'large'
}
