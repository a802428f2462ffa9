import { randomUUID } from 'node:crypto'

interface Order {
  channel: string
  title: string
  cents: number
  onPaid: () => void
}

/** Stands in for the payment companies: it takes orders from this server and money from a phone. */
export class Payments {
  /** Without them, nobody pays from outside. */
  channels: string[] = []
  private readonly orders = new Map<string, Order>()

  /** The text that the phone's payment app wants; `onPaid` runs once, when the money is there. */
  order(order: Order): string {
    const id = randomUUID()
    this.orders.set(id, order)
    return id
  }

  find(id: string, channel: string): Order | undefined {
    const order = this.orders.get(id)
    return order?.channel === channel ? order : undefined
  }

  pay(id: string, channel: string): boolean {
    const order = this.find(id, channel)
    if (!order)
      return false
    // Until the server has taken it, it can be brought again.
    order.onPaid()
    this.orders.delete(id)
    return true
  }
}
