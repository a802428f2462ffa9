/** Earnings that the member can claim. */
export interface IncentiveCheckResult {
  has_pending: boolean
  total_amount: number
  /** the member's group or advertising package doesn't allow more */
  limit_reached?: boolean
  package_limit_reached?: boolean
}
