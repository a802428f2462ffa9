/** Whether a shop is open now, and when it is. */
export interface MerchantOpening {
  opening: boolean
  hours: string
}
