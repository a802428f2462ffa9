/*
 * Lets a member save, copy or forward a material and share a WeChat article by its link. The open
 * share sheet is represented by `shareSheetItem`, which has to be set before a channel is
 * selected; `select` clears it and passes the material on. Saving and forwarding both wait under
 * the progress mask, and their messages come after it has finished.
 */
import { shallowRef } from 'vue'
import { useProgressMask } from '@/composables/useProgressMask'
import { core } from '@/core'
import { showModal } from '@/platform/ui'
import { extractWechatUrl, isWechatArticleUrl, shareWechatArticleViaPicker } from '@/utils/chat/articleLink'
import { runForward } from '@/utils/materialForward'
import { _downloadFile, _saveImage, _saveVideo, isAlbumRefused } from '@/utils/materialForward/album'
import { type Channel, mediaOf } from '@/utils/materialForward/eligibility'
import type { MaterialItem } from '@/utils/materialForward/materialForward.dto'
import { failureText } from '@/utils/materialForward/reports'
import { outcomeMessage } from './outcomes'

/** The actions of all members on a material: saving, copying and sharing it. */
export function useSharing() {
  /** the material whose share sheet is open */
  const shareSheetItem = shallowRef<MaterialItem>()
  const withProgressMask = useProgressMask()

  /** Saves the pictures and then the videos to the album. Stops at the first error. */
  async function saveMedia(item: MaterialItem) {
    const { images, videos } = mediaOf(item)
    try {
      await withProgressMask('保存中...', async () => {
        // The loops wait for one file before starting the next, which keeps the order and
        // downloads one file at a time. What was saved before an error stays in the album.
        for (const { url } of images)
          await _saveImage(await _downloadFile(url))
        for (const { url } of videos)
          await _saveVideo(await _downloadFile(url))
      })
      const count = images.length + videos.length
      core.toast(count ? `成功保存 ${count} 个媒体` : '无可保存内容')
    }
    catch (error) {
      console.warn('Saving a material failed:', error)
      // A refused permission is recognised by the text of the error. It gets a dialog of its own,
      // because trying again wouldn't help until the member changes the setting.
      if (!isAlbumRefused(failureText(error)))
        core.toast('保存失败')
      else if (await core.confirm('相册权限被拒绝，请在设置中开启后重试', '权限提示', { confirmText: '去设置' }))
        core.toast('请在手机设置中开启相册权限')
    }
  }

  const reuseMaterial = ({ content }: MaterialItem) => core.copy(content, '文案已复制')

  async function select(channel: Channel) {
    const item = shareSheetItem.value
    // The material is kept in `item`, so the sheet can close before the forward begins. A repeated
    // call then does nothing.
    shareSheetItem.value = undefined
    if (!item)
      return
    // The mask starts without a text and gets one from the first progress report: 1 of 4 gives
    // "(1/4)", while 4 of 4 clears it.
    const outcome = await withProgressMask('', tell => runForward(item, channel, {
      // Hides the mask after the last item, because a dialog may follow.
      onProgress: (done, total) => tell(done < total ? `准备素材 (${done}/${total})...` : ''),
    }))
    // Becomes falsy for a missing outcome, for one without `action` and for one that needs no
    // explanation.
    const instructions = outcome && 'action' in outcome && outcomeMessage(outcome)
    if (instructions)
      await showModal({ ...instructions, showCancel: false, confirmText: '知道了' })
  }

  async function shareArticle() {
    const { confirmed, text } = await showModal({ title: '分享公众号文章', editable: true, placeholder: '粘贴微信公众号文章链接' })
    if (!confirmed)
      return
    const input = text.trim()
    // Without a link in the text, `link` is empty and the member is asked for a valid one.
    const link = isWechatArticleUrl(input) ? input : extractWechatUrl(input)
    if (link)
      await shareWechatArticleViaPicker(link)
    else
      core.toast('请粘贴有效的公众号文章链接')
  }

  return { shareSheetItem, saveMedia, reuseMaterial, select, shareArticle }
}
