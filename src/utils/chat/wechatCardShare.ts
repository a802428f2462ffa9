import { core } from '@/core'
import { webLink } from '@/core/addresses'

/** A member's WeChat code to pass on; the summary tells chats which kind of card it is. */
export function wechatCardShare(name: string, uid: number, avatar: string) {
  return core.initshare(name, webLink(core.page('member/qrcode', { uid })), avatar, 'wxcode')
}
