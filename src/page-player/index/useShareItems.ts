/*
 * Derives the share panel's entries and the address to download from the player's current video.
 * Both are computed, so they follow a change of video, settings or play mode without being rebuilt
 * by hand. Sharing takes one of two ways: a single video goes straight into a chat, while one from
 * a list is first registered with the server, which answers with the message to pass on.
 */
import { computed } from 'vue'
import type { ShareItem } from '@/components/sheets/share/ShareSheet.vue'
import { useOutsideApps } from '@/components/sheets/share/useOutsideApps'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { shareIntoChat } from '@/utils/chat/shareIntoChat'
import type { Actions } from './useActions'
import type { OpenPanel } from './usePanels'
import type { Player } from './usePlayer'

interface ShareReply extends ServerReply {
  data?: { message?: { id: number } }
}

/** The entries of the share panel for the current video. */
export function useShareItems({ state, settings, current, change, playmode }: Player, actions: Actions, openPanel: OpenPanel) {
  const shareinfo = computed(() => {
    const { title = '', url = '', cover = '', desc = '' } = current.value?.shareinfo ?? {}
    return core.initshare(title, url, cover, desc)
  })
  const address = computed(() => {
    const { videourl = '', videohd, videosd } = current.value ?? {}
    // A missing or empty quality falls back to videourl: in mode 'hd' without a videohd, the
    // result is videourl. Without a current video it is an empty string.
    return { od: videourl, hd: videohd, sd: videosd }[playmode.value] || videourl
  })
  const outsideApps = useOutsideApps(() => shareinfo.value, () => openPanel(undefined, 'shareVideo'))

  const doVideoShare = () => actions.once('share', async () => {
    const { title, url, cover, summary } = shareinfo.value
    if (!settings.value.microVideo) {
      await shareIntoChat({ title, url, cover, desc: summary }, { spct: `[视频]${summary}` })
      return
    }
    // Kept before the request, because the member may swipe on while it runs. The count must go to
    // the video that was shared, not to the one current by then.
    const vid = current.value!.id
    const reply = await core.get<ShareReply>('mvideo/share', { vid })
    const message = reply.data?.message
    if (reply.type !== 'success' || !message) {
      core.report(reply)
      return
    }
    openPanel(undefined, 'shareVideo')
    // Looked up after the reply, so the step starts from the latest count, for example 4 to 5. A
    // video that has left the list meanwhile is skipped.
    const video = state.value.list.find(({ id }) => id === vid)
    if (video)
      change(vid, { shared: true, shares: video.shares + 1 })
    core.navito('dialog/share', { mid: message.id, fp: 'player' })
  })

  function doDownload() {
    openPanel()
    core.navito('player/storage', { url: core.encodeurl(address.value) })
  }

  // Someone else's video offers at most posting a new one. The member's own can be deleted, and
  // with mStatus 1 also be made private; with another status it can be published if the settings
  // allow it.
  const ofAuthor = computed((): ShareItem[] => {
    const { microVideo, publishable } = settings.value
    const { uid = 0, mStatus } = current.value ?? {}
    if (!microVideo)
      return []
    if (uid !== core.userinfo.uid)
      return publishable ? [{ label: '发布视频', share: () => core.navito('album/post', { mv: 1 }) }] : []
    const remove = { label: '删除视频', share: actions.removeVideo }
    if (mStatus === 1)
      return [{ label: '设为私密', share: actions.hideVideo }, remove]
    return publishable ? [{ label: '发布作品', share: actions.doVideoPost }, remove] : [remove]
  })

  const items = computed((): ShareItem[] => [
    ...outsideApps.value.filter(({ label }) => label !== '微博'),
    { label: '分享到...', share: doVideoShare },
    { label: '复制链接', share: () => core.copy(shareinfo.value.url) },
    ...settings.value.downable ? [{ label: '下载视频', share: doDownload }] : [],
    ...ofAuthor.value,
  ])

  return { items, address }
}
