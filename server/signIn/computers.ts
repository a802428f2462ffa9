import { Hono } from 'hono'
import { html } from 'hono/html'
import QRCode from 'qrcode'
import { originOf } from '../base/addresses'
import { Tickets } from '../base/tickets'

const VALID_MILLISECONDS = 3 * 60_000

/** Computers that wait for a phone to sign them in. */
export class Computers {
  /** The codes on their screens, and who has confirmed. */
  private readonly codes = new Tickets<{ uid: number }>(VALID_MILLISECONDS)
  /** What a phone that read a code may confirm, once. */
  private readonly questions = new Tickets<{ code: string, uid: number }>(VALID_MILLISECONDS)

  show = () => this.codes.issue({ uid: 0 })

  /** Undefined once the code has run out. */
  confirmedBy = (code: string) => this.codes.look(code)?.uid

  /** The hash for the member's answer; undefined for a code that waits for nobody. */
  ask(code: string, uid: number): string | undefined {
    return this.confirmedBy(code) === 0 ? this.questions.issue({ code, uid }) : undefined
  }

  /** True when this member was asked and the computer still waits. */
  confirm(hash: string, uid: number): boolean {
    const question = this.questions.spend(hash)
    const login = question && this.codes.look(question.code)
    if (question?.uid !== uid || login?.uid !== 0)
      return false
    login.uid = uid
    return true
  }
}

/** A page for the computer's browser: its code turns green when a phone has confirmed. */
export function computerRoutes(computers: Computers) {
  const app = new Hono()

  app.get('/', async (c) => {
    const code = computers.show()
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
