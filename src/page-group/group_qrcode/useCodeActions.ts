/*
 * Turns a long press on the QR code into a chain of menus. The first menu leads to saving the
 * picture or to reading the code in it, and a code that is found leads to a second menu, which
 * opens the group as a mini program or in the app. Each step reads the shared refs anew, so it
 * uses whatever the card has loaded by then.
 */
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { launchGroupWxapp, openGroupInApp } from '@/core/groupInvitation'
import { holdMask } from '@/core/loadingMask'
import { readCodes } from '@/platform/codeReader'
import { showActionSheet } from '@/platform/ui'
import { savePicture } from '@/utils/media/savePicture'
import type { GroupCard } from './useGroupCard'

/** The menu of a long press on the QR code: save it, or open the group. */
export function useCodeActions({ gid, data, wxaMeta, inviter }: GroupCard) {
  const { runExclusive } = useBusy()

  async function onQrLongPress() {
    if (!data.value?.qrcode)
      return
    const choice = await runExclusive(() => showActionSheet(['保存到相册', '识别图中二维码']))
    if (choice === 0)
      await saveQrImageToAlbum()
    else if (choice === 1)
      await recognizeAndPresentActions()
  }

  // Reached only after onQrLongPress has found a `qrcode`.
  const saveQrImageToAlbum = () => savePicture(data.value!.qrcode, '', { missing: '下载图片失败' })

  async function recognizeAndPresentActions() {
    const release = holdMask('识别中...')
    // A failed read becomes undefined, so it gets a different toast from a picture without a code.
    // The mask is released either way, before the next menu opens.
    const codes = await readCodes(data.value!.qrcode).catch(() => undefined).finally(release)
    if (!codes?.[0]) {
      core.toast(codes ? '未在图片中识别到二维码' : '图片加载失败，请重试')
      return
    }
    // The text of the code isn't used: both choices open the group of this card.
    const choice = await showActionSheet(['跳转小程序打开', '直接APP内打开'])
    if (choice === 0)
      await launchAsMiniProgram()
    else if (choice === 1)
      openGroupInApp(gid.value, inviter(), wxaMeta.value.scene?.trim(), inviter(), 'scan')
  }

  async function launchAsMiniProgram() {
    const { appid = '', ...meta } = wxaMeta.value
    // Without an `appid` nothing is launched, and the general toast below is shown.
    const launch = appid ? launchGroupWxapp({ appid, ...meta }) : undefined
    if (launch?.ok)
      return
    if (launch?.reason !== 'missing_original_id') {
      core.toast('暂无法识别此二维码，请稍后重试')
      return
    }
    const hint = '请先「保存到相册」后，在微信中用「扫一扫 → 相册」识别该小程序码进群。'
    if (await core.confirm(hint, '识别提示', { confirmText: '保存到相册', cancelText: '取消' }))
      await saveQrImageToAlbum()
  }

  return { onQrLongPress }
}
