import type { Moment } from '@/components/moments/moment/moment.dto'

/** A moment with its date, as a timeline needs it. */
export interface FeedMoment extends Moment {
  year: number
  month: string
  day: string
  isToday: boolean
}

/** The reply of "album" and "album/friends". */
export interface AlbumFeed {
  title: string
  /** above 0: the first page is reloaded whenever the page is shown again */
  uid: number
  albumbgurl: string
  member: { uid: number, nickname: string, avatar: string, bio?: string }
  albums: FeedMoment[]
  /** The viewer may publish from here. */
  allowpost: boolean
  /** offers a choice of cities */
  location: boolean
  tags: string[]
  /** above 0: an advert follows the moment at this place */
  advsindex: number
}
