export interface PaymentCodeData {
  title: string
  /** URLs of the QR codes */
  paycode: string
  receivecode: string
  /** in yuan */
  balance: string
  /** the member whose pay code was scanned */
  member: { uid: number, nickname: string, avatar: string, paytoken: string }
}
