import { request } from './http'
import type { PaymentService } from './payments'
import { openSurface } from './ui'

const address = '/development/payments'
const sheet = () => import('./PaymentSheet.vue')

/** The result that the member has chosen for the simulated payment. */
export type PaymentChoice = 'paid' | 'failed' | 'lost'

/** The local server stands in for the payment companies, and a sheet for their apps. */
export const simulatedPayments: PaymentService = {
  async list() {
    const { status, data } = await request({ url: address })
    return status === 200 && Array.isArray(data) ? data as string[] : []
  },

  async pay(channel, order) {
    const { status, data } = await request({ url: `${address}/order`, data: { channel, order } })
    if (status !== 200)
      throw new Error('订单不存在或已支付')
    const { title, cents } = data as { title: string, cents: number }
    const choice = await openSurface<PaymentChoice>(sheet, { channel, title, cents })
    if (!choice)
      return false
    if (choice === 'failed')
      throw new Error('支付失败')
    const paid = await request({ url: address, method: 'POST', data: { channel, order } })
    if (paid.status !== 200)
      throw new Error('支付失败')
    if (choice === 'lost')
      throw new Error('未收到支付结果')
    return true
  },
}
