/*
 * Saves the media of a material to the album, copies its text and forwards it, and also shares
 * links of WeChat articles. Forwarding starts from `shareSheetItem`: selecting a channel empties
 * it, runs the forward under a progress mask and may end with a dialog of instructions. Saving
 * uses the same mask but takes its material as an argument.
 */
import { shallowRef } from 'vue'
import { core } from '@/core'
import { showModal } from '@/platform/ui'
import { extractWechatUrl, isWechatArticleUrl, shareWechatArticleViaPicker } from '@/utils/chat/articleLink'
import { runForward } from '@/utils/materialForward'
import { _downloadFile, _saveImage, _saveVideo, isAlbumRefused } from '@/utils/materialForward/album'
import { type Channel, mediaOf } from '@/utils/materialForward/gates'
import type { MaterialItem } from '@/utils/materialForward/materialForward.dto'
import { failureText } from '@/utils/materialForward/reports'
import { useProgressMask } from '@/composables/useProgressMask'
import { outcomeMessage } from './outcomes'

/** What every member does with a material: save it, copy it, send it on. */
export function usePassingOn() {
  /** the material that the share sheet is for */
  const shareSheetItem = shallowRef<MaterialItem>()
  const masked = useProgressMask()

  /** Pictures, then videos, in order; the first failure ends it. */
  async function saveMedia(item: MaterialItem) {
    const { images, videos } = mediaOf(item)
    try {
      await masked('保存中...', async () => {
        // Files saved before a failure are not removed, and another try starts again from the
        // first one.
        for (const { url } of images)
          await _saveImage(await _downloadFile(url))
        for (const { url } of videos)
          await _saveVideo(await _downloadFile(url))
      })
      const count = images.length + videos.length
      // Reached when no file has failed, so the sum is the number of saved files. It is 0 for a
      // material without media.
      core.toast(count ? `成功保存 ${count} 个媒体` : '无可保存内容')
    }
    catch (error) {
      console.warn('A material was not saved:', error)
      if (!isAlbumRefused(failureText(error)))
        core.toast('保存失败')
      else if (await core.confirm('相册权限被拒绝，请在设置中开启后重试', '权限提示', { confirmText: '去设置' }))
        core.toast('请在手机设置中开启相册权限')
    }
  }

  const reuseMaterial = ({ content }: MaterialItem) => core.copy(content, '文案已复制')

  async function select(channel: Channel) {
    const item = shareSheetItem.value
    // Emptied before the wait, so that a second call finds no material and returns.
    shareSheetItem.value = undefined
    if (!item)
      return
    // With 3 files, 2 finished ones show "(2/3)" and the third sets an empty text.
    const outcome = await masked('', tell => runForward(item, channel, {
      // What follows the last one may be a question.
      onProgress: (done, total) => tell(done < total ? `准备素材 (${done}/${total})...` : ''),
    }))
    // An outcome may be absent or lack an `action`. Both cases skip the dialog, as does an outcome
    // without instructions.
    const told = outcome && 'action' in outcome && outcomeMessage(outcome)
    if (told)
      await showModal({ ...told, showCancel: false, confirmText: '知道了' })
  }

  async function shareArticle() {
    const { confirmed, text } = await showModal({ title: '分享公众号文章', editable: true, placeholder: '粘贴微信公众号文章链接' })
    if (!confirmed)
      return
    const given = text.trim()
    // A text that is no article link as a whole is searched for one, as when a title was pasted
    // along with it.
    const link = isWechatArticleUrl(given) ? given : extractWechatUrl(given)
    if (link)
      await shareWechatArticleViaPicker(link)
    else
      core.toast('请粘贴有效的公众号文章链接')
  }

  return { shareSheetItem, saveMedia, reuseMaterial, select, shareArticle }
}
