import type { MomentPlace } from '@/components/moments/moment/moment.dto'

/** The reply of "album/post": what a member may add to a moment. */
export interface MomentPostSettings {
  title: string
  member: { uid: number, nickname: string, avatar: string }
  /** HTML */
  agreement: string
  /** the member may add a place */
  location: boolean
  /** the member may publish to the square */
  square: boolean
  /** how many more moments the member may publish to the square; absent for no limit */
  squareLimit?: number
  /** the maximum length of the summary, shown as a hint */
  summarylen: number
  tags: string[]
}

/** A saved short video, with the settings of its form. */
export interface ShortVideoPostSettings extends Pick<MomentPostSettings, 'title' | 'location' | 'square' | 'squareLimit' | 'summarylen' | 'tags'> {
  video: {
    id: number
    /** path of the cover on the server */
    poster: string
    summary: string
    subtitle: string
    /** joined by "|" */
    tags: string
    position?: Omit<MomentPlace, 'status' | 'distance'>
  }
  /** URL of the cover */
  poster: string
  videourl: string
}
