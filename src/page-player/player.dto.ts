import type { MomentComment } from '@/components/moments/moment/moment.dto'

/** An advert beside a video. */
export interface VideoAdCard {
  title: string
  desc: string
  cover: string
  /** opened by a tap */
  url: string
  /** a button's text, or empty */
  btn: string
}

export interface VideoShare {
  title: string
  url: string
  cover: string
  desc: string
}

/** A short video. Lists may omit the optional fields; the route "player" sends the complete record. */
export interface ShortVideo {
  id: number
  /** the author, 0 for none */
  uid: number
  nickname: string
  avatar: string
  bio: string
  poster: string
  /** the addresses by quality */
  videourl: string
  videohd: string
  videosd: string
  /** text over the video */
  subtitle: string
  /** the author's text, above the comments */
  summary: string
  views: number
  comments: number
  loves: number
  collection: number
  shares: number
  loved: boolean
  collected: boolean
  shared: boolean
  datetime: string
  /** 1 public, 2 in review, otherwise private */
  mStatus?: number
  shareinfo?: VideoShare
  advShow?: boolean
  advData?: VideoAdCard
  /** time as the author's own list shows it */
  shortTime?: string
  /** `object-fit`, set by the app once the poster is loaded */
  fit?: 'fill' | 'cover'
  fullScreen?: boolean
}

/** Settings of the player for the current video. */
export interface PlayerSettings {
  title: string
  autoplay: boolean
  downable?: boolean
  /** The video belongs to the channels: other videos follow, and it can be liked and collected. */
  microVideo: boolean
  /** The member may publish short videos. */
  publishable: boolean
  commentable: boolean
  viewauthor: boolean
}

export interface PlayerReply extends PlayerSettings {
  video: ShortVideo
  shareinfo: VideoShare
}

export interface VideoChannel {
  id: number
  name: string
  cid: string
  /** "system" for a channel of the player, anything else for a link */
  type: string
  extra: string
  platform: string
  /** the key of the channel, or the link */
  url: string
  status: number
  active: 0 | 1
}

export interface VideoChannelSet {
  /** absent in a reply that is no channel set */
  appPush?: { state: number, url: string }
  curKey: number
  navs: VideoChannel[]
}

export interface VideoComments {
  comments: MomentComment[]
  total: number
}

export type VideoTab = 'public' | 'hidden' | 'collection' | 'love'

/** The reply of "mvideo/mine". */
export interface AuthorVideoReply {
  title: string
  member: {
    uid: number
    nickname: string
    avatar: string
    bio: string
    merchId: number
    headImg: string
    followed: boolean
    follows: number
    fans: number
    loves: number
  }
  /** tags that the member gave to collected videos */
  tags: string[]
  playList: ShortVideo[]
}
