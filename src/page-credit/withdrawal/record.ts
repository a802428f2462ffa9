/** The methods whose details the member types in. */
export type DetailedMethod = 'bank' | 'alipay' | 'wechat_transfer'

/** What a page for withdrawals knows. Amounts are in yuan. */
export interface WithdrawalData {
  title: string
  balance: number | string
  /** the method to begin with, empty for none */
  cashmethod: string
  /** The member follows the official account, which the WeChat wallet needs. */
  hasfocus: boolean
  payPassword: boolean
  setting: {
    /** withdrawals are open */
    switch: boolean
    /** the names of the methods in their order; an empty list for none */
    method: Record<string, string> | never[]
    /** percent */
    fee: number
    /** for each withdrawal */
    perFee?: number
    /** 0 for none */
    min: number
    max: number
    /** HTML */
    notice?: string
  }
  /** the method used last, with its details */
  userset: { method?: string } & Record<string, string | undefined>
}
