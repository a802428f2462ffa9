/*
 * Draws the member's card under a mask and then saves it as a picture. A missing QR code or a
 * failed drawing ends in a toast instead.
 */
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { holdMask } from '@/core/loadingMask'
import { savePicture } from '@/utils/media/savePicture'
import type { AccountUser } from './account.dto'
import { drawPersonalCard } from './personalCard'

/** Saves the member's QR code as a poster, one at a time. */
export function usePoster() {
  const { runExclusive } = useBusy()

  const saveImage = (user: AccountUser, qrcode: string) => runExclusive(async () => {
    if (!qrcode) {
      core.toast('二维码尚未就绪')
      return
    }
    const release = holdMask('生成中...')
    // Turns a failure into undefined, so that `release` below runs in both cases and the mask
    // doesn't stay.
    const poster = await drawPersonalCard(user, qrcode, core.system.logo).catch((error) => {
      console.error('The poster could not be made:', error)
      return undefined
    })
    release()
    if (poster)
      await savePicture(poster, `${user.nickname || 'Orvane'}的名片.png`, { done: '已保存至相册', title: '提示', question: '需要您授权保存图片到相册的权限' })
    else
      core.toast('图片处理失败')
  })

  return { saveImage }
}
