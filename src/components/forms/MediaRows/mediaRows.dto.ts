export type CourseKind = 'text' | 'image' | 'video' | 'voice'

/** The content of a course item. Its kind determines which fields are present. */
export interface CourseBody {
  text?: string
  url?: string
  poster?: string
  /** id of a video that the server's video service knows, else 0 */
  vid?: number
  /** other names that servers use for `vid` */
  video_id?: number
  id?: number
  /** of a voice, in seconds */
  duration?: number
}
