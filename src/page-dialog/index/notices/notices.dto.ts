/** The wallet's notice about a payment. */
export interface WalletPayCard {
  service: string
  voucher_title: string
  desc: string
  amount: string
  time_text: string
}
