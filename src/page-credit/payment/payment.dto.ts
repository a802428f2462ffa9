export interface PaymentCodeData {
  title: string
  /** addresses of the pictures */
  paycode: string
  receivecode: string
  /** in yuan */
  balance: string
  /** whose pay code was read */
  member: { uid: number, nickname: string, avatar: string, paytoken: string }
}
