import { isOnLocalhost } from './localServer'
import { shell } from './shell'

/** The phone's payment apps, provided by a native shell. */
export interface PaymentService {
  /** such as "wxpay", "alipay" */
  list: () => Promise<string[]>
  /** As `requestPayment`. */
  pay: (channel: string, order: string) => Promise<boolean>
}

async function service(): Promise<PaymentService | undefined> {
  const own = shell().payments
  if (own || !isOnLocalhost())
    return own
  return (await import('./simulatedPayments')).simulatedPayments
}

/** The channels that this phone can pay through; none without their apps. */
export async function paymentChannels(): Promise<string[]> {
  try {
    return await (await service())?.list() ?? []
  }
  catch {
    return []
  }
}

/**
 * Opens the channel's app to pay an order, given as the text that the server has issued for it. False when the member
 * cancels; rejects when the app fails or its answer is lost. In every case only the server knows whether the order was
 * paid.
 */
export async function requestPayment(channel: string, order: string): Promise<boolean> {
  const payments = await service()
  if (!payments)
    throw new Error('当前环境不支持此支付方式')
  return payments.pay(channel, order)
}
