/*
 * Takes the code's address from the `qrcode` parameter or, if that is empty, loads it for `uid`.
 * Scanning opens WeChat through its URL scheme and then waits to see whether that worked.
 */
import { ref } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { decoded } from '@/platform/decoded'
import { openBrowser } from '@/platform/device'
import { onLoad } from '@/platform/pages'
import { toInteger } from '@/shared/values'
import type { MemberProfile } from '../index/member.dto'
import { withCardDefaults } from '../index/profile'

/** ms that the WeChat app may need to open */
const OPEN_TIME = 1500

/** The QR code of a member's WeChat account. */
export function useWechatCode() {
  const qrcodeUrl = ref('')
  let uid = 0

  // If the app is still showing after 1500 ms, WeChat hasn't taken over, and the member is told
  // how to go on by hand.
  const openingCheck = useDelay(() => {
    if (core.appshowing)
      core.toast('请在微信中打开本页面或使用微信扫一扫识别二维码')
  }, OPEN_TIME)

  const { failed, load: read } = usePageData(async (): Promise<{ code: string } | ServerReply> => {
    const reply = await core.get<Partial<MemberProfile> | ServerReply>('member', { uid })
    if (core.isServerReply(reply))
      return reply
    const code = withCardDefaults(reply).member.wechat_qrcode
    // Shaped like a server reply, so usePageData receives a missing code in the same form as an
    // error from the server.
    return code ? { code } : { message: '未找到微信二维码', type: 'error', redirect: 'back' }
  })

  async function load() {
    // A read without a result leaves the address empty, and scanQRCode then shows a message
    // instead of opening WeChat.
    qrcodeUrl.value = (await read())?.code ?? ''
  }

  onLoad(({ qrcode = '', uid: requestedUid }) => {
    qrcodeUrl.value = decoded(qrcode)
    uid = toInteger(requestedUid)
    if (!qrcodeUrl.value && uid)
      void load()
  })

  function scanQRCode() {
    if (!qrcodeUrl.value) {
      core.toast('二维码不存在')
      return
    }
    openBrowser('weixin://')
    // Browsers don't tell whether the app is installed.
    openingCheck.restart()
  }

  return { qrcodeUrl, failed, load, scanQRCode }
}
