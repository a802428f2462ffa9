import { core } from '@/core'
import { holdMask } from '@/core/loadingMask'
import { download, DownloadFailed, openDocument, saveFile } from '@/platform/files'
import { showModal } from '@/platform/ui'
import { siteConfig } from '@/siteConfig'
import type { MaterialMedia } from '@/utils/materialForward/materialForward.dto'
import { normalizeMaterialUrl } from './materialMediaRules'

interface Texts {
  opening: string
  /** for file types that the phone can't show */
  unsupported: string
  /** for an error status of the server */
  refused: string
  /** for network errors */
  unreachable: string
}

/** Opens a file of a material. Types that could run scripts in the app can only be downloaded. */
export async function openFile(file: Pick<MaterialMedia, 'url' | 'name'>, { opening, unsupported, refused, unreachable }: Texts) {
  const { name } = file
  const url = normalizeMaterialUrl(file.url, { baseUrl: core.system.siteroot || siteConfig.siteroot })
  if (!/^https?:\/\//i.test(url)) {
    core.toast('文件地址无效')
    return
  }
  let release = holdMask(opening)
  try {
    if (await openDocument(url, name))
      return
    release()
    if (!(await showModal({ title: name, content: unsupported, confirmText: '下载' })).confirmed)
      return
    release = holdMask(opening)
    await saveFile(new Blob([await download(url)], { type: 'application/octet-stream' }), name)
  }
  catch (error) {
    console.warn('Opening a file failed:', error)
    core.toast(error instanceof DownloadFailed && error.status ? refused : unreachable)
  }
  finally {
    release()
  }
}
