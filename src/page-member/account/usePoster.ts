import { core } from '@/core'
import { holdMask } from '@/core/loading'
import { saveFile } from '@/platform/files'
import { drawPersonalCard } from './personalCard'
import type { AccountUser } from './record'

/** Saves the member's code as a poster, one at a time. */
export function usePoster() {
  let saving = false

  async function saveImage(user: AccountUser, qrcode: string) {
    if (saving)
      return
    if (!qrcode) {
      core.toast('二维码尚未就绪')
      return
    }
    saving = true
    let failure = '图片处理失败'
    const release = holdMask('生成中...')
    try {
      const poster = await drawPersonalCard(user, qrcode, core.system.logo)
      failure = '保存失败'
      await saveFile(poster, `${user.nickname || 'Orvane'}的名片.png`)
      core.toast('已保存至相册', undefined, 'success')
    }
    catch (error) {
      console.error('The poster could not be made:', error)
      core.toast(failure)
    }
    finally {
      release()
      saving = false
    }
  }

  return { saveImage }
}
