import { core } from '@/core'
import { openAlbumSettings, saveToAlbum } from '@/platform/album'

interface Texts {
  done: string
  failed: string
  /** asked when the phone keeps the app out of the album */
  title: string
  question: string
}

const refused = /auth|deny|denied|permission|writephoto|privacy|用户拒绝|未授权/i

/** Puts a picture into the phone's album and tells the member. */
export async function savePicture(picture: Blob, name: string, { done, failed, title, question }: Texts) {
  const path = URL.createObjectURL(picture)
  try {
    await saveToAlbum(path, 'image', name)
    core.toast(done, undefined, 'success')
  }
  catch (error) {
    const reason = error instanceof Error ? error.message : String(error)
    if (!refused.test(reason))
      return /cancel/i.test(reason) ? undefined : core.toast(failed)
    if (await core.confirm(question, title, { confirmText: '去设置' }) && !await openAlbumSettings())
      core.toast('请在手机设置中开启相册权限')
  }
  finally {
    URL.revokeObjectURL(path)
  }
}
