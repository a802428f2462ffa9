export interface UploadResult {
  /** where the server stored the file */
  path: string
  url: string
  /** the id of a video */
  vid?: number
  /** the address of a picture that the server has drawn of it */
  poster?: string
}
