import type { ShareInfo } from '@/core/shareInfo'

/** A place as a moment names it. */
export interface MomentPlace {
  /** 1 to show it */
  status: 0 | 1
  name: string
  address: string
  latitude: number
  longitude: number
  /** as text, may be empty */
  distance: string
}

export interface Praiser {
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

/** One post of a member. */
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
  /** height by width of the only picture, or of the poster, so that it has its place before it loads */
  shape?: number
  /** opens in the short-video player, 0 for none */
  vid: number
  poster: string
  position: MomentPlace
  tags: string[]
  datetime: string
  /** -1 refused, 0 in review, 1 published, 2 pinned */
  status: number
  /** 1 in the square, 0 among friends */
  insquare: number
  /** a count as text, such as "1.2万" */
  praise: string
  praised: boolean
  /** by uid */
  pralog: Record<string, Praiser>
  comment: number
  comments: LatestComment
  /** the address of the moment itself, for sharing it */
  url: string
  /** the author's category */
  cid: number
  collected?: boolean
  /** The viewer may delete it and its comments. */
  ismanager?: boolean
  views?: number
  /** a mark before the name */
  level?: string
  /** in words */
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
  /** a count as text */
  praise: string
  praised: boolean
  /** how many replies */
  comment: number
  comments: MomentReply[]
}

/** One of the categories by which a member sorts the own moments. */
export interface MomentCategory {
  id: number
  name: string
}

/** What the share sheet shares. */
export interface MomentShareInfo extends ShareInfo {
  /** a list as JSON text */
  pics: string
  albumId: number
  fromUser: string
  momentNick: string
}

/** The card that a shared moment becomes in a chat. */
export interface MomentShareCard extends Omit<MomentShareInfo, 'summary' | 'memberAvatars'> {
  desc: string
  extra: 'share-moment-card'
  style: 'large'
}
