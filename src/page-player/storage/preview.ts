/*
 * Shows a remote file through a temporary object URL: pictures in the image preview, anything else
 * as a document. The member may leave while it downloads, so messages and the step back happen
 * only if the page that started it is still on top.
 */
import { core } from '@/core'
import { holdMask } from '@/core/loadingMask'
import { download, openDocument } from '@/platform/files'
import { topPage } from '@/platform/pages'
import { previewImages } from '@/platform/ui'
import { isDownloadable } from './downloads'
import { extensionOf, kindOf, nameInPath } from './fileNames'

/** Downloads and shows a file without saving it. The page that opened it closes afterwards. */
export async function previewRemoteFile(address: string, name: string, ext: string) {
  const page = topPage()?.id
  const isOnTop = () => topPage()?.id === page

  function leave(text: string) {
    if (isOnTop())
      core.toast(text, 'back')
  }

  if (!isDownloadable(address)) {
    leave('文件地址无效')
    return
  }
  // The given extension wins, then the name's, then the address's.
  const extension = ext.toLowerCase() || extensionOf(name || nameInPath(address))
  const release = holdMask('正在打开...')
  let path = ''
  try {
    path = URL.createObjectURL(await download(address))
    release()
    if (!isOnTop())
      return
    if (kindOf(`.${extension}`) === 'image')
      await previewImages([path])
    else if (!await openDocument(path, extensionOf(name) === extension ? name : `${name || '文件'}.${extension}`))
      return leave('暂不支持预览该类型文件')
    if (isOnTop())
      void core.back()
  }
  catch (error) {
    console.error('A file could not be shown:', error)
    leave('文件下载失败')
  }
  finally {
    // Covers a failed download, where the earlier release was not reached.
    release()
    URL.revokeObjectURL(path)
  }
}
