/*
 * Shows a QR code for signing in on a computer and tells who has confirmed it. Each load of the
 * page creates a new code, which the page carries in `data-code` and which `/:code` takes to look
 * up the member.
 */
import { Hono } from 'hono'
import { html } from 'hono/html'
import QRCode from 'qrcode'
import { originOf } from '../base/addresses'
import type { Server } from '../base/services'
import { ComputerSignIns } from '../signIn/computerSignIns'

/** A page that shows a sign-in code on a computer. It turns green when a phone has confirmed the code. */
export function routes({ use }: Server) {
  const computers = use(ComputerSignIns)
  const app = new Hono()

  app.get('/', async (c) => {
    const code = computers.createCode()
    // The link uses the origin of this request, so the phone must be able to reach the address
    // that the computer opened.
    const picture = await QRCode.toDataURL(`${originOf(c.req.raw)}/#/page-member/scancode?data=${code}`, { width: 280, margin: 2 })
    return c.html(html`<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<title>Orvane PC 登录</title>
<link rel="stylesheet" href="/addons/velmora/static/document.css">
<style>.signed-in { background: #05c160 }</style>
<h1>扫码登录</h1>
<img src="${picture}" alt="登录二维码" width="280">
<p id="state" data-code="${code}">请用手机上的 Orvane 扫一扫</p>
<script src="/addons/velmora/static/computer.js"></script>
</html>`)
  })

  app.get('/:code', c => c.json({ uid: computers.confirmedBy(c.req.param('code')) ?? null }))

  return app
}
