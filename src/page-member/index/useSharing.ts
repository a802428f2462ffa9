/*
 * Both share functions fill `shareinfo` before they set `showshare`, so whatever reacts to the
 * flag finds the new content in place. The card is read at the moment of the call, so a share
 * already prepared doesn't follow a later change of `card`.
 */
import { ref, shallowRef, type Ref } from 'vue'
import { core } from '@/core'
import { wechatCardShare } from '@/utils/chat/wechatCardShare'
import type { MemberProfile } from './member.dto'
import { nameOf } from './profile'

/** Shares the member's card, or their WeChat card. */
export function useSharing(card: Ref<MemberProfile>) {
  const showshare = ref(false)
  const shareinfo = shallowRef(core.initshare('', ''))

  function shareCard() {
    const { title, url, cover, desc } = card.value.shareinfo
    shareinfo.value = core.initshare(title, url, cover, desc)
    showshare.value = true
  }

  function shareWechatCard() {
    const { uid, avatar, wechat_qrcode } = card.value.member
    if (!wechat_qrcode) {
      core.toast('未上传微信二维码，无法分享微信名片')
      return
    }
    shareinfo.value = wechatCardShare(nameOf(card.value), uid, avatar)
    showshare.value = true
  }

  return { showshare, shareinfo, shareCard, shareWechatCard }
}
