/*
 * Plays the payment app: it lists the channels, shows the title and price of an order, and pays
 * it. An order is looked up by its own id together with the channel.
 */
import { Hono } from 'hono'
import type { Server } from '../base/services'
import { Payments } from '../money/payments'
import { text } from '../routing'

/** Simulates the payment apps on a phone. */
export function simulation({ use }: Server) {
  const payments = use(Payments)
  const app = new Hono()

  app.get('/', c => c.json(payments.channels))

  app.get('/order', (c) => {
    const order = payments.find(text(c.req.query('order')), text(c.req.query('channel')))
    return order ? c.json({ title: order.title, cents: order.cents }) : c.notFound()
  })

  app.post('/', async (c) => {
    const { order, channel } = await c.req.json<{ order: string, channel: string }>()
    // A falsy result of `pay` gets a 404, like an order that isn't found.
    return payments.pay(text(order), text(channel)) ? c.json({ paid: true }) : c.notFound()
  })

  return app
}
