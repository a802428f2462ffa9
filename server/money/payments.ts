import { randomUUID } from 'node:crypto'

interface PendingPayment {
  channel: string
  title: string
  cents: number
  onPaid: () => void
}

/** Stands in for the payment providers: it accepts orders from this server and payments from phones. */
export class Payments {
  /** available payment methods; if empty, only accounts can be used */
  channels: string[] = []
  private readonly orders = new Map<string, PendingPayment>()

  /** Returns the text that the phone's payment app needs. `onPaid` runs once, after the payment. */
  order(order: PendingPayment): string {
    const id = randomUUID()
    this.orders.set(id, order)
    return id
  }

  find(id: string, channel: string): PendingPayment | undefined {
    const order = this.orders.get(id)
    return order?.channel === channel ? order : undefined
  }

  pay(id: string, channel: string): boolean {
    const order = this.find(id, channel)
    if (!order)
      return false
    // Deleted last: if the server fails to handle the payment, it can be delivered again.
    order.onPaid()
    this.orders.delete(id)
    return true
  }
}
