import { savedMessage, saveImage } from '@/platform/album'
import { readCodes } from '@/platform/codeReader'
import { previewImages } from '@/platform/ui'
import { handleMiniProgramCodePayload, scanResult } from './codeHandling'
import { navito } from './navigation'
import { onTop } from './openModes'
import { toast } from './replies'

/**
 * Shows a picture full-screen together with others. A long press offers to save it, to read a QR code in it, or to open
 * `shareAddress`, which may depend on the picture.
 */
export async function viewImage(current: string, pictures: string[] = [], shareAddress: string | ((picture: string) => string) = '', shareLabel = ''): Promise<void> {
  const urls = pictures.includes(current) ? pictures : [...pictures, current]
  const actions = ['保存到相册', '识别图中二维码', ...(shareAddress ? [shareLabel || '分享到...'] : [])]
  const choice = await previewImages(urls, urls.indexOf(current), actions)
  const picture = choice && urls[choice.index]
  if (!picture)
    return
  await [save, recognise, () => navito(typeof shareAddress === 'string' ? shareAddress : shareAddress(picture))][choice.action]?.(picture)
}

async function save(picture: string) {
  try {
    await saveImage(picture)
    toast(savedMessage('已保存到相册'))
  }
  catch (error) {
    console.warn('The picture could not be saved:', error)
  }
}

async function recognise(picture: string) {
  const [text] = await readCodes(picture).catch(() => [])
  if (text === undefined)
    toast('识别失败，请确保图片清晰或换用相机扫码')
  else if (!handleMiniProgramCodePayload(text))
    await scanResult(text, onTop, false)
}
