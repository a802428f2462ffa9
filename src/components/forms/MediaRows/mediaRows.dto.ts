export type CourseKind = 'text' | 'image' | 'video' | 'voice'

/** What a piece of a course shows; which of these it has depends on its kind. */
export interface CourseBody {
  text?: string
  url?: string
  poster?: string
  /** of a video that the player knows, else 0 */
  vid?: number
  /** the same under its other names */
  video_id?: number
  id?: number
  /** of a voice, in seconds */
  duration?: number
}
