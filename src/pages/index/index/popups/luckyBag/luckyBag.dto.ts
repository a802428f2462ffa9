export interface FudaiInfo {
  type: string
  /** the member may open lucky bags */
  enabled: boolean
  available_chances: number
  /** how often a day the popup may appear by itself; 1 by default */
  popup_daily_limit?: number
  /** address of the picture of a closed bag */
  background?: string
  /** name of the content of the bags */
  name?: string
}

export interface FudaiPrize {
  amount: string
  asset_name: string
  remaining_chances: number
}
