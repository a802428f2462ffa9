export interface PayPassportState {
  title: string
  /** a code can be sent to the member */
  verifyCode: boolean
  /** the member has one */
  payPassport: boolean
}
