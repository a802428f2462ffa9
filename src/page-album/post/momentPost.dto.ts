import type { MomentPlace } from '@/components/moments/moment/moment.dto'

/** The reply of "album/post": what a member may add to a moment. */
export interface MomentPostSettings {
  title: string
  member: { uid: number, nickname: string, avatar: string }
  /** HTML */
  agreement: string
  /** offers a place */
  location: boolean
  /** offers the square */
  square: boolean
  /** how many more moments the square takes; without it there is no limit */
  squareLimit?: number
  /** the longest summary, as a hint */
  summarylen: number
  tags: string[]
}

/** A short video as it was saved last, and what may be added to it. */
export interface ShortVideoPostSettings extends Pick<MomentPostSettings, 'title' | 'location' | 'square' | 'squareLimit' | 'summarylen' | 'tags'> {
  video: {
    id: number
    /** where the server keeps the picture */
    poster: string
    summary: string
    subtitle: string
    /** joined by "|" */
    tags: string
    position?: Omit<MomentPlace, 'status' | 'distance'>
  }
  /** the picture's address */
  poster: string
  videourl: string
}
