export interface PayPassportState {
  title: string
  /** the server can send the member a verification code */
  verifyCode: boolean
  /** the member has set a pay password */
  payPassport: boolean
}
