/** The methods that need details from the member. */
export type DetailedMethod = 'bank' | 'alipay' | 'wechat_transfer'

/** The data of a withdrawal page. Amounts are in yuan. */
export interface WithdrawalData {
  title: string
  balance: string
  /** the preselected method, empty for none */
  cashmethod: string
  /** The member follows the official account, which the WeChat wallet needs. */
  hasfocus: boolean
  payPassword: boolean
  setting: {
    /** withdrawals are open */
    switch: boolean
    /** the names of the methods in their order */
    method: Record<string, string>
    /** percent */
    fee: number
    /** for each withdrawal */
    perFee: number
    /** 0 for none */
    min: number
    max: number
    /** HTML */
    notice: string
  }
  /** the method used last, with its details */
  userset: Record<string, string>
}
