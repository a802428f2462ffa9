/*
 * Offers those of a fixed set of apps whose provider the phone reports, and sends the link to the
 * one that is tapped. The providers are requested once, when the composable is set up, and the
 * computed list is empty until they arrive. `shareinfo` is a function so that each tap reads the
 * current link.
 */
import { computed, shallowRef } from 'vue'
import { core } from '@/core'
import type { ShareInfo } from '@/core/shareInfo'
import { shareProviders, shareThrough } from '@/platform/appSharing'
import type { ShareItem } from './ShareSheet.vue'

const apps = [
  { label: '微信好友', provider: 'weixin' },
  { label: '朋友圈', provider: 'weixin', isTimeline: true },
  { label: 'QQ好友', provider: 'qq' },
  { label: '微博', provider: 'sinaweibo' },
]

/** The other apps on this phone that accept a link. `done` is called after the member has been told whether it was shared. */
export function useOutsideApps(shareinfo: () => ShareInfo, done: (isShared: boolean) => void) {
  const offered = shallowRef<string[]>([])
  void shareProviders().then(found => offered.value = found)

  async function shareWith({ provider, isTimeline }: typeof apps[number]) {
    const { title, url, cover, summary } = shareinfo()
    const page = { title, link: url, picture: cover, summary }
    const text = `${title}:${summary} 详情请戳：${url}`
    try {
      // "timeline" is used for 朋友圈 alone. QQ takes the link inside a text, the other providers
      // take the `page` object.
      await shareThrough(provider, isTimeline ? 'timeline' : 'session', provider === 'qq' ? text : page)
      core.toast('分享成功！', undefined, 'success')
      done(true)
    }
    catch (error) {
      console.warn('Sharing failed:', error)
      core.toast('分享失败')
      done(false)
    }
  }

  return computed((): ShareItem[] => apps
    .filter(({ provider }) => offered.value.includes(provider))
    .map(app => ({ label: app.label, share: () => shareWith(app) })))
}
