/** A reply with a message for the member. Replies without `message` and `type` are data. */
export interface ServerReply {
  /** a text; on some successes the payload */
  message?: unknown
  /** "success", "error", "redirect" or "loading" */
  type?: string
  /** "back", "home", "login", or a route or link to open after the message */
  redirect?: string
  /** with the type "redirect": a link to open at once */
  url?: string
  error_code?: string
  kefu_url?: string
  [field: string]: unknown
}
