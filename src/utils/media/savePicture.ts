import { core } from '@/core'
import { holdMask } from '@/core/loadingMask'
import { openAlbumSettings, savedMessage, saveImage } from '@/platform/album'
import { DownloadFailed } from '@/platform/files'

const defaultTexts = {
  done: '已保存到相册',
  failed: '保存失败',
  /** for a picture that can't be downloaded */
  missing: '图片下载失败',
  /** title and text of the question when access to the album is denied */
  title: '相册权限',
  question: '请授权相册权限，或在设置中开启「添加到相册」后重试',
}

const refused = /auth|deny|denied|permission|writephoto|privacy|用户拒绝|未授权/i

/** Saves a picture, or the one at an address, to the phone's album and shows the result. */
export async function savePicture(picture: Blob | string, name = '', texts: Partial<typeof defaultTexts> = {}) {
  const { done, failed, missing, title, question } = { ...defaultTexts, ...texts }
  const release = holdMask('保存中...')
  const failure = await saveImage(picture, name).then(() => undefined, (error: unknown) => ({ error })).finally(release)
  if (!failure)
    return core.toast(savedMessage(done), undefined, 'success')
  const { error } = failure
  if (error instanceof DownloadFailed)
    return core.toast(missing)
  const reason = error instanceof Error ? error.message : String(error)
  if (!refused.test(reason))
    return /cancel/i.test(reason) ? undefined : core.toast(failed)
  if (await core.confirm(question, title, { confirmText: '去设置' }) && !await openAlbumSettings())
    core.toast('请在手机设置中开启相册权限')
}
