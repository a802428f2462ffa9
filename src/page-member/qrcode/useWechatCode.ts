import { ref } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { toInteger } from '@/shared/values'
import { decoded } from '@/platform/decoded'
import { openBrowser } from '@/platform/device'
import { onLoad } from '@/platform/pages'
import { useDelay } from '@/composables/useDelay'
import { usePageData } from '@/composables/usePageData'
import { completed } from '../index/profile'
import type { MemberProfile } from '../index/member.dto'

/** until the other app has come up, if there is one */
const OPENING = 1500

/** The code of a member's WeChat account. */
export function useWechatCode() {
  const qrcodeUrl = ref('')
  let uid = 0

  const opening = useDelay(() => {
    if (core.appshowing)
      core.toast('请在微信中打开本页面或使用微信扫一扫识别二维码')
  }, OPENING)

  const { failed, load: read } = usePageData(async (): Promise<{ code: string } | ServerReply> => {
    const reply = await core.get<Partial<MemberProfile> | ServerReply>('member', { uid })
    if (core.isServerReply(reply))
      return reply
    const code = completed(reply).member.wechat_qrcode
    return code ? { code } : { message: '未找到微信二维码', type: 'error', redirect: 'back' }
  })

  async function load() {
    qrcodeUrl.value = (await read())?.code ?? ''
  }

  onLoad(({ qrcode = '', uid: asked }) => {
    qrcodeUrl.value = decoded(qrcode)
    uid = toInteger(asked)
    if (!qrcodeUrl.value && uid)
      void load()
  })

  function scanQRCode() {
    if (!qrcodeUrl.value) {
      core.toast('二维码不存在')
      return
    }
    openBrowser('weixin://')
    // A browser doesn't say whether there was an app to open.
    opening.restart()
  }

  return { qrcodeUrl, failed, load, scanQRCode }
}
