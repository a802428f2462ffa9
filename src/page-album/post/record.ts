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
