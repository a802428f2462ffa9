import { ref, shallowRef, type Ref } from 'vue'
import { core } from '@/core'
import { webLink } from '@/core/addresses'
import { type MemberProfile, nameOf } from './record'

/** Sends the member's card, or the WeChat card, to others. */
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
    // The summary tells chats which kind of card it is.
    shareinfo.value = core.initshare(nameOf(card.value), webLink(core.page('member/qrcode', { uid })), avatar, 'wxcode')
    showshare.value = true
  }

  return { showshare, shareinfo, shareCard, shareWechatCard }
}
