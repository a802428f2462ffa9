import { core } from '@/core'
import type { ShareInfo } from '@/core/shareInfo'
import { fileOf } from '@/platform/files'
import { share } from '@/platform/sharePanel'

/** Opens the phone's share panel for a link or a single picture, and tells the member the result. */
export async function shareWithSystem({ title, url, cover }: ShareInfo, text?: string) {
  const isPicture = cover !== '' && (title === '' || title === '分享图片')
  const answer = await share({ title, text, url, ...(isPicture && { files: [await fileOf(cover)] }) })
  if (answer === 'shared')
    core.toast('分享成功！', undefined, 'success')
  else if (answer === 'saved')
    core.toast('已下载')
  else if (answer === 'copied')
    core.toast('已复制到剪切板')
  return answer
}
