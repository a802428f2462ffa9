import type { Moment, MomentComment } from '@/components/moments/moment/moment.dto'

/** The reply of "album/detail". */
export interface MomentDetail {
  title: string
  album: Moment
  /** The viewer may approve moments and take them down. */
  ismanager: boolean
  /** The viewer may report the moment. */
  isreport: boolean
  comments: MomentComment[]
  commentable: boolean
  shareinfo: { title: string, cover: string, url: string, desc: string }
}
