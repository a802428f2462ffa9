/*
 * Builds the entries of a share sheet and remembers in `result` how the latest share ended. An
 * entry of `items` carries its own `share` function, which runs when the entry is chosen. Success
 * in another app or through the phone's panel also calls `close`; a share into a chat or a copied
 * link only changes `result`, which the caller can read.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { core } from '@/core'
import type { ShareInfo } from '@/core/shareInfo'
import { shareProviders, shareThrough } from '@/platform/sharing'
import { shareIntoChat } from '@/utils/shareIntoChat'
import type { ShareItem } from './ShareSheet.vue'
import { shareWithSystem } from './systemShare'

export type ShareResult = 'fail' | 'success' | 'copy' | 'inner'

export interface ShareProps {
  showshare?: boolean
  shareinfo?: ShareInfo
  /** offer the app's own chats */
  shareinner?: boolean
  sharecopy?: boolean
}

const mostAvatars = 9

/**
 * Two entries use the provider "weixin", so they are offered or left out together; `isTimeline`
 * decides where the link goes.
 */
const outsideApps = [
  { label: '微信好友', provider: 'weixin' },
  { label: '朋友圈', provider: 'weixin', isTimeline: true },
  { label: 'QQ好友', provider: 'qq' },
  { label: '微博', provider: 'sinaweibo' },
]

type OutsideApp = typeof outsideApps[number]

export function useShare(props: Required<ShareProps>, close: (result: ShareResult) => void) {
  const result = ref<ShareResult>('fail')
  // Stays empty until the providers are known, so the other apps join `items` a little later than
  // the remaining entries.
  const offered = shallowRef<string[]>([])
  void shareProviders().then(found => offered.value = found)

  // What an earlier showing led to isn't what this one does.
  watch(() => props.showshare, () => result.value = 'fail')

  const items = computed((): ShareItem[] => {
    const { shareinner, sharecopy, shareinfo } = props
    const inside = { label: '会话', picture: core.system.logo, share: shareInside }
    const outside = [
      ...outsideApps.filter(({ provider }) => offered.value.includes(provider)).map(app => ({ ...app, share: () => shareWith(app) })),
      { label: '更多分享', share: shareWithPhone },
      ...(shareinfo.url && sharecopy ? [{ label: '复制链接', share: copyLink }] : []),
    ]
    // `outershare` governs the whole outside list, copying included: when it is off, the chat
    // entry is the only one that can remain.
    return [...(shareinner ? [inside] : []), ...(core.system.outershare ? outside : [])]
  })

  async function shareInside() {
    const { title, url, cover, summary, memberAvatars } = props.shareinfo
    // Without avatars this is undefined or 0, and spreading either adds no fields. Of 12 avatars
    // the first nine are sent, as one JSON text.
    const group = memberAvatars?.length && { avatars: JSON.stringify(memberAvatars.slice(0, mostAvatars)), force_group_card: 1 }
    if (await shareIntoChat({ title, url, cover, desc: summary, ...group }, { spct: '[链接]' }))
      result.value = 'inner'
  }

  async function shareWith({ provider, isTimeline }: OutsideApp) {
    const { title, url, cover, summary } = props.shareinfo
    const page = { title, link: url, picture: cover, summary }
    const text = `${title}:${summary} 详情请戳：${url}`
    try {
      // QQ is given a single text and the others the `page` object. Title "A", summary "B" and
      // address "u" become "A:B 详情请戳：u".
      await shareThrough(provider, isTimeline ? 'timeline' : 'session', provider === 'qq' ? text : page)
      core.toast('分享成功！', undefined, 'success')
      finish()
    }
    catch (error) {
      console.warn('Sharing failed:', error)
      result.value = 'fail'
      core.toast('分享失败')
    }
  }

  async function shareWithPhone() {
    // An answer other than these two, or an error, leaves `result` as it was.
    try {
      const answer = await shareWithSystem(props.shareinfo)
      if (answer === 'shared')
        finish()
      else if (answer === 'copied')
        result.value = 'copy'
    }
    catch (error) {
      console.warn('The phone did not share:', error)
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
