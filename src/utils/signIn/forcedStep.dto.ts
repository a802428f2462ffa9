export interface ForcedStep {
  /** the page where that is done */
  redirect?: string
}
