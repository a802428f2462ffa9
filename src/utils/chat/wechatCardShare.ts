import { core } from '@/core'
import { webLink } from '@/core/addresses'

/** The share data for a member's WeChat QR code. Chats recognise the card's type by its summary. */
export function wechatCardShare(name: string, uid: number, avatar: string) {
  return core.initshare(name, webLink(core.page('member/qrcode', { uid })), avatar, 'wxcode')
}
