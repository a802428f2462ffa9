/** A request to pay another member's order. All fields except `tid` are only for display. */
export interface ProxyPayCardPayload {
  tid: string
  title: string
  page?: string
  cover?: string
  /** formatted */
  amount?: string
  beneficiary_nickname?: string
}
