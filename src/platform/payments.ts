import { isOnLocalhost } from './localServer'
import { shell } from './shell'

/** The payment apps of the phone, which a native shell brings along. */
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
 * Has the channel's app pay an order, given as the text that the server made for it. False when the member cancels;
 * rejects when the app fails or its answer is lost. Whether the money has arrived only the server knows, in every case.
 */
export async function requestPayment(channel: string, order: string): Promise<boolean> {
  const payments = await service()
  if (!payments)
    throw new Error('当前环境不支持此支付方式')
  return payments.pay(channel, order)
}
