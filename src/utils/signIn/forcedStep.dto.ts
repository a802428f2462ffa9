export interface ForcedStep {
  /** the page of the step that the member must complete first */
  redirect?: string
}
