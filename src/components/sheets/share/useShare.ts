/*
 * Joins the app's own chats, the entries of `useOutsideApps`, the phone's share panel and copying
 * into one list, and keeps the outcome in `result`. Success outside the app ends in `finish`,
 * which closes the sheet at once. A chat share or a copied link leaves it open, and the outcome is
 * reported when the member closes it.
 */
import { computed, ref, watch } from 'vue'
import { core } from '@/core'
import type { ShareInfo } from '@/core/shareInfo'
import { shareIntoChat } from '@/utils/chat/shareIntoChat'
import type { ShareItem } from './ShareSheet.vue'
import { shareWithSystem } from './systemShare'
import { useOutsideApps } from './useOutsideApps'

export type ShareResult = 'fail' | 'success' | 'copy' | 'inner'

export interface ShareProps {
  showshare?: boolean
  shareinfo?: ShareInfo
  /** offers the chats of this app */
  shareinner?: boolean
  sharecopy?: boolean
}

const MAX_AVATARS = 9

export function useShare(props: Required<ShareProps>, close: (result: ShareResult) => void) {
  const result = ref<ShareResult>('fail')
  // A failed attempt replaces an earlier outcome: after a copied link, "copy" turns into "fail".
  const outsideApps = useOutsideApps(() => props.shareinfo, isShared => isShared ? finish() : result.value = 'fail')

  // Forget the result of an earlier share.
  watch(() => props.showshare, () => result.value = 'fail')

  const items = computed((): ShareItem[] => {
    const { shareinner, sharecopy, shareinfo } = props
    const inside = { label: '会话', picture: core.system.logo, share: shareInside }
    const outside = [
      ...outsideApps.value,
      { label: '更多分享', share: shareWithPhone },
      ...(shareinfo.url && sharecopy ? [{ label: '复制链接', share: copyLink }] : []),
    ]
    // Without `outershare` even copying the link is gone, and without `shareinner` as well the
    // list is empty.
    return [...(shareinner ? [inside] : []), ...(core.system.outershare ? outside : [])]
  })

  async function shareInside() {
    const { title, url, cover, summary, memberAvatars } = props.shareinfo
    // A missing or empty avatar list yields a value that spreads to nothing, so `force_group_card`
    // is sent only along with avatars.
    const group = memberAvatars?.length && { avatars: JSON.stringify(memberAvatars.slice(0, MAX_AVATARS)), force_group_card: 1 }
    if (await shareIntoChat({ title, url, cover, desc: summary, ...group }, { spct: '[链接]' }))
      result.value = 'inner'
  }

  async function shareWithPhone() {
    try {
      // `shareWithSystem` may also answer "saved"; its toast tells the member, and `result` stays
      // unchanged.
      const answer = await shareWithSystem(props.shareinfo)
      if (answer === 'shared')
        finish()
      else if (answer === 'copied')
        result.value = 'copy'
    }
    catch (error) {
      console.warn('Sharing through the phone failed:', error)
    }
  }

  function finish() {
    result.value = 'success'
    close('success')
  }

  async function copyLink() {
    result.value = 'copy'
    await core.copy(props.shareinfo.url)
  }

  return { items, result }
}
