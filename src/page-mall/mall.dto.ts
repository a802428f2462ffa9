/** Whether a shop is open now, and its opening hours. */
export interface MerchantOpening {
  opening: boolean
  hours: string
}
