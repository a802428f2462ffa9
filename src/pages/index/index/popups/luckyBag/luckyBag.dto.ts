export interface FudaiInfo {
  type: string
  /** the member may draw lucky bags */
  enabled: boolean
  available_chances: number
  /** how often a day the draw may offer itself, once unless given */
  popup_daily_limit?: number
  /** the picture of a closed bag */
  background?: string
  /** what is in the bags */
  name?: string
}

export interface FudaiPrize {
  amount: string
  asset_name: string
  remaining_chances: number
}
