/** What waits for the member to collect it. */
export interface IncentiveCheckResult {
  has_pending: boolean | number
  total_amount: number | string
  /** The member's group, or the advertiser's package, allows no more. */
  limit_reached?: boolean | number
  package_limit_reached?: boolean | number
}
