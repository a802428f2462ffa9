/*
 * Serves a simulated payment page in two steps. GET checks the member and the order, asks for the
 * cash and shows a form, whose POST then reports the payment to `Payments`. The id from
 * `askForCash` links the two steps, so a payment can only follow a page that was shown for it.
 */
import type { HttpBindings } from '@hono/node-server'
import { Hono } from 'hono'
import { html } from 'hono/html'
import { centsText } from '../../src/shared/money'
import { isLocalRequest } from '../base/isLocalRequest'
import type { Server } from '../base/services'
import { isTeenager } from '../members/teenagerMode'
import { text } from '../routing'
import { memberOfToken } from '../signIn/sessions'
import { kindOf } from './orderKinds'
import { agreedPart, askForCash, findOrder } from './orders'
import { Payments } from './payments'

const names: Record<string, string> = { wxpay: '微信支付', alipay: '支付宝', bankcard: '银行卡支付' }

/**
 * The `html` helper escapes inserted strings such as an order's title, but leaves content that was
 * itself made with `html` as it is.
 */
const page = (content: unknown) => html`<!doctype html>
<html lang="zh">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>付款</title>
<style>
  body { margin: 0; padding: 48px 24px; font: 16px/1.5 system-ui, sans-serif; text-align: center; color: #222 }
  strong { display: block; margin: 8px 0 40px; font-size: 40px }
  p { margin: 0; color: #777 }
  button { width: 100%; height: 48px; border: 0; border-radius: 8px; background: #05c160; color: #fff; font: inherit }
</style>
${content}`

/** Stands in for the web pages of the payment providers, which the app shows within its cashier. */
export function webPayments({ data, use }: Server) {
  const payments = use(Payments)
  const app = new Hono<{ Bindings: Partial<HttpBindings> }>()

  // Registered before the routes, so it runs ahead of both. Requests that aren't local get a 404.
  app.use(async (c, next) => {
    if (!isLocalRequest(c))
      return c.notFound()
    // The URL contains the member's token.
    c.header('referrer-policy', 'no-referrer')
    await next()
  })

  app.get('/', (c) => {
    const channel = text(c.req.query('r'))
    const member = memberOfToken(data, text(c.req.query('authkey')))
    const order = findOrder(data, text(c.req.query('tid')))
    const isAllowed = member && !isTeenager(data, member.uid) && order && (order.uid === member.uid || kindOf(order).byFriend)
    // `hasOwn` keeps inherited keys such as `constructor` from passing as a channel. All reasons
    // for a refusal share one message.
    if (!isAllowed || !Object.hasOwn(names, channel) || order.status || order.account !== 'credit2')
      return c.html(page(html`<p>订单不存在或已支付</p>`))
    // The form's address has only a query, which replaces the current one, so the token isn't
    // repeated in the POST.
    const id = askForCash({ data, use }, order, member.uid, channel)
    return c.html(page(html`
      <p>${names[channel]}（模拟）</p>
      <p>${order.title}</p>
      <strong>¥${centsText(order.cents - agreedPart(order, member.uid))}</strong>
      <form method="post" action="?r=${channel}&order=${id}"><button>确认付款</button></form>`))
  })

  app.post('/', (c) => {
    const isPaid = payments.pay(text(c.req.query('order')), text(c.req.query('r')))
    return c.html(page(html`<p>${isPaid ? '付款成功，请返回收银台' : '订单不存在或已支付'}</p>`))
  })

  return app
}
