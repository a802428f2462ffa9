import { core } from '@/core'
import { topPage } from '@/platform/pages'
import { openDocument } from '@/platform/files'
import { previewImages } from '@/platform/ui'
import { holdMask } from '@/core/loading'
import { isDownloadable } from './downloads'
import { endingOf, kindOf, nameIn } from './fileNames'

/** Shows one file of the web and keeps nothing of it. */
export async function previewRemoteFile(address: string, name: string, ext: string) {
  const page = topPage()?.id

  function leave(text: string) {
    if (topPage()?.id === page)
      core.toast(text, 'back')
  }

  if (!isDownloadable(address)) {
    leave('文件地址无效')
    return
  }
  const ending = ext.toLowerCase() || endingOf(name || nameIn(address))
  if (kindOf(`.${ending}`) === 'image') {
    void previewImages([address])
    return
  }
  const release = holdMask('正在打开...')
  try {
    if (!await openDocument(address, `${name || '文件'}.${ending}`))
      leave('暂不支持预览该类型文件')
    else if (topPage()?.id === page)
      void core.back()
  }
  catch {
    leave('文件下载失败')
  }
  finally {
    release()
  }
}
