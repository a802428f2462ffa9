import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import { text } from '../routing'

interface Order {
  channel: string
  title: string
  cents: number
  onPaid: () => void
}

/** Stands in for the payment companies: it takes orders from this server and money from a phone. */
export class Payments {
  readonly channels: string[]
  private readonly orders = new Map<string, Order>()

  /** Without them, nobody pays from outside. */
  constructor(channels: string[]) {
    this.channels = channels
  }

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
    this.orders.delete(id)
    order.onPaid()
    return true
  }
}

/** The phone's end: what the payment apps would do. */
export function paymentRoutes(payments: Payments) {
  const app = new Hono()

  app.get('/', c => c.json(payments.channels))

  app.get('/order', (c) => {
    const order = payments.find(text(c.req.query('order')), text(c.req.query('channel')))
    return order ? c.json({ title: order.title, cents: order.cents }) : c.notFound()
  })

  app.post('/', async (c) => {
    const { order, channel } = await c.req.json<{ order: string, channel: string }>()
    return payments.pay(text(order), text(channel)) ? c.json({ paid: true }) : c.notFound()
  })

  return app
}
