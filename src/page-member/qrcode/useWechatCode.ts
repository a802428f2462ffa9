import { ref } from 'vue'
import { core } from '@/core'
import { toInteger } from '@/core/values'
import { decoded } from '@/platform/decoded'
import { openBrowser } from '@/platform/device'
import { onLoad } from '@/platform/pages'
import { useDelay } from '@/utils/useDelay'
import { completed, type MemberProfile } from '../index/record'

/** until the other app has come up, if there is one */
const OPENING = 1500

/** The code of a member's WeChat account. */
export function useWechatCode() {
  const qrcodeUrl = ref('')
  const failed = ref(false)
  let uid = 0

  const opening = useDelay(() => {
    if (core.appshowing)
      core.toast('请在微信中打开本页面或使用微信扫一扫识别二维码')
  }, OPENING)

  async function load() {
    failed.value = false
    try {
      const reply = await core.ask<Partial<MemberProfile>>('member', { uid })
      if (!reply)
        return
      qrcodeUrl.value = completed(reply).member.wechat_qrcode ?? ''
      if (!qrcodeUrl.value)
        core.toast('未找到微信二维码', 'back')
    }
    catch (error) {
      failed.value = true
      throw error
    }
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
