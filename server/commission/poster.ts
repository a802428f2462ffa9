import { fileURLToPath } from 'node:url'
import QRCode from 'qrcode'
import sharp from 'sharp'
import type { PromotionPoster } from '../../src/page-commission/distribution/distribution.dto'
import { STORED_ORIGIN, staticUrl } from '../base/addresses'
import type { Call } from '../routing'
import { signedIn } from '../routing'

const background = fileURLToPath(new URL('../static/poster.svg', import.meta.url))

/** Position of the QR code on the background, in px. */
const CODE = { left: 245, top: 690, width: 260 }

const inviteUrl = (uid: number, origin: string) => `${origin}/?fromuid=${uid}#/page-member/index?uid=${uid}`

/** A poster with the QR code of the member's invitation link. */
export async function drawPoster(uid: number, origin: string): Promise<Buffer> {
  const code = await QRCode.toBuffer(inviteUrl(uid, origin), { width: CODE.width, margin: 1 })
  return sharp(background).composite([{ input: code, left: CODE.left, top: CODE.top }]).png().toBuffer()
}

export function posterFor(call: Call): PromotionPoster | object {
  const { uid, nickname } = signedIn(call)
  if (call.method === 'POST')
    return { type: 'success', message: '' }
  const inviteurl = inviteUrl(uid, STORED_ORIGIN)
  return {
    title: '我的推广海报',
    // A new address each time, so that phones don't show a cached picture.
    qrcode: staticUrl(`poster/${uid}.png?v=${Date.now()}`),
    inviteurl,
    force: 0,
    shareinfo: { title: `${nickname}邀请您加入Orvane`, desc: '聊天、交友、发现身边的人', cover: staticUrl('logo.svg'), url: inviteurl },
  }
}
