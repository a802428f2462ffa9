/** What waits for the member to collect it. */
export interface IncentiveCheckResult {
  has_pending: boolean
  total_amount: number
  /** The member's group, or the advertiser's package, allows no more. */
  limit_reached?: boolean
  package_limit_reached?: boolean
}
