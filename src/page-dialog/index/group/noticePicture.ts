/*
 * Offers to save a long-pressed notice picture or to read its QR code. The choice leads either to
 * the album or through a scan, whose text is then copied, or opened in the browser once the user
 * has agreed.
 */
import { core } from '@/core'
import { holdMask } from '@/core/loadingMask'
import { openBrowser } from '@/platform/device'
import { showActionSheet } from '@/platform/ui'
import { savePicture } from '@/utils/media/savePicture'
import { scan } from '../../scanPicture'

/** The menu of the picture in a group notice. */
export async function onNoticeImageLongPress(picture: string) {
  const choice = await showActionSheet(['保存图片', '识别二维码'])
  // An answer other than 0 or 1 ends the function without any action.
  if (choice === 0)
    await saveNoticeImage(picture)
  else if (choice === 1)
    await scanNoticeImageQRCode(picture)
}

const saveNoticeImage = (picture: string) => savePicture(picture, '', {
  done: '保存成功',
  missing: '下载图片失败',
  title: '需要相册权限',
  question: '请在设置中允许保存图片到相册后重试。',
})

async function scanNoticeImageQRCode(picture: string) {
  const release = holdMask('识别中...')
  // The catch turns a failure into a value, so text is either the string that was read or the
  // error. The finally releases the mask on both paths, before a confirmation or toast appears.
  const text = await scan(picture).catch((error: Error) => error).finally(release)
  if (typeof text === 'string')
    await dispatchQRResult(text)
  else
    core.toast(text.message === 'NO_QRCODE' ? '未识别到二维码' : '识别失败')
}

/** The code comes from an unknown source, so a link is only opened after a confirmation. */
async function dispatchQRResult(text: string) {
  // Only http and https can reach the browser; text with another scheme is just copied.
  if (!/^https?:\/\//i.test(text))
    return core.copy(text, /^weixin:\/\//i.test(text) ? '微信链接已复制，请到微信粘贴' : '内容已复制')
  if (await core.confirm(text, '识别到链接', { confirmText: '打开', cancelText: '复制', ask: true }))
    openBrowser(text)
  else
    await core.copy(text)
}
