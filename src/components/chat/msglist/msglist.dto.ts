/** What a friend is sent to pay for a member. Everything but `tid` is only there to be read. */
export interface ProxyPayCardPayload {
  tid: string
  title: string
  page?: string
  cover?: string
  /** as it is shown */
  amount?: string
  beneficiary_nickname?: string
}
