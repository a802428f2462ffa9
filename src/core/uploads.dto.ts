export interface UploadResult {
  /** where the server stored the file */
  path: string
  url: string
  /** the id of a video */
  vid?: number
  /** the address of a still picture that the server has made of the video */
  poster?: string
}
