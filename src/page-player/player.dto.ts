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

/** One short video. Lists may leave the last fields out; "player" completes the record. */
export interface ShortVideo {
  id: number
  /** the author, 0 for nobody to show */
  uid: number
  nickname: string
  avatar: string
  bio: string
  poster: string
  /** its addresses by quality */
  videourl: string
  videohd: string
  videosd: string
  /** the line over the video */
  subtitle: string
  /** the author's text above the comments */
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
  /** the time as the author's own list shows it */
  shortTime?: string
  /** how it fills the screen, known once its poster is */
  fit?: 'fill' | 'cover'
  fullScreen?: boolean
}

/** What the server says about the video that plays. */
export interface PlayerSettings {
  title: string
  autoplay: boolean
  downable?: boolean
  /** part of the channels: others follow, and it can be liked and collected */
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
  /** "system" plays here, anything else is a link */
  type: string
  extra: string
  platform: string
  /** the key of the channel, or the link */
  url: string
  status: number
  active: 0 | 1
}

export interface VideoChannelSet {
  /** absent from what is no such set */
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
  /** by which the member has sorted the collected videos */
  tags: string[]
  playList: ShortVideo[]
}
