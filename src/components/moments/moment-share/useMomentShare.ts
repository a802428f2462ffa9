/*
 * Covers both ends of sharing a moment: `useSharedMoment` turns the chosen moment into share data
 * and raises the flag to show it, and `useMomentShare` builds the actions that work on such data.
 * Sending to a chat, reposting and the phone's own sharing call `close` only after they have
 * succeeded, so a member who cancels can pick another way.
 */
import { computed, ref, shallowRef } from 'vue'
import type { Moment, MomentShareInfo } from '@/components/moments/moment/moment.dto'
import { normalizePics } from '@/components/moments/moment/pictures'
import { postMoment } from '@/components/moments/moment/postMoment'
import { MAX_PICTURES, shareCardOf, shareInfoOf, emptyShareInfo } from '@/components/moments/moment/shareInfo'
import type { ShareItem } from '@/components/sheets/share/ShareSheet.vue'
import { shareWithSystem } from '@/components/sheets/share/systemShare'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { emit } from '@/platform/events'
import { plainTextToChatHtml } from '@/shared/chat/chatText'
import { shareIntoChat } from '@/utils/chat/shareIntoChat'

/** The ways to share a moment, with their actions. */
export function useMomentShare(props: { shareinfo: MomentShareInfo }, close: () => void) {
  const { busy: reposting, runExclusive } = useBusy()

  // Computed, so that the entry for copying the link comes and goes with the address in the share
  // data.
  const items = computed((): ShareItem[] => [
    { label: '私聊', share: () => shareInto('friend') },
    { label: '群聊', share: () => shareInto('group') },
    { label: '朋友圈', share: repost },
    { label: '更多分享', share: shareOutside },
    ...(props.shareinfo.url ? [{ label: '复制链接', share: copyLink }] : []),
  ])

  async function shareInto(tab: 'friend' | 'group') {
    if (await shareIntoChat({ ...shareCardOf(props.shareinfo) }, { spct: '[动态]', tab }))
      close()
  }

  async function repost() {
    const { albumId, fromUser, momentNick, title, pics } = props.shareinfo
    // The empty share data has id 0, and a repost needs the id of the moment it forwards.
    if (!albumId) {
      core.toast('动态信息不完整')
      return
    }
    // Testing `reposting` first spares the member the question while a repost is still running.
    if (reposting.value || !await core.confirm('将这条动态转发到我的朋友圈？', '转发到朋友圈'))
      return
    await runExclusive(async () => {
      // Name and title are plain text but `content` is HTML, hence the conversion before the
      // paragraph is built.
      const text = plainTextToChatHtml(`@${fromUser || momentNick || '好友'}：${title}`)
      // `pics` is JSON text here, which `normalizePics` turns back into addresses. With `insquare`
      // 0 only friends see the repost, and with `vid` 0 it carries no video.
      const reply = await postMoment({
        data: { content: `<p>转发自 ${text}</p>`, tags: '', vid: 0, insquare: 0, forwardAlbumId: albumId },
        position: { status: 0, name: '', address: '', latitude: '', longitude: '' },
        thumbs: normalizePics(pics).slice(0, MAX_PICTURES),
      })
      if (!core.isSuccess(reply)) {
        core.report(reply)
        return
      }
      close()
      // Makes the lists that use `useMomentChanges` refresh, and the moments tab discard its
      // cached copy.
      emit('MomentPosted')
      core.toast(String(reply.message || '已转发到朋友圈'), undefined, 'success')
    })
  }

  async function shareOutside() {
    const { title, summary } = props.shareinfo
    try {
      const answer = await shareWithSystem(props.shareinfo, `#${title}# ${summary}`)
      if (answer === 'shared')
        close()
    }
    catch (error) {
      console.warn('Sharing through the phone failed:', error)
      core.toast('分享失败')
    }
  }

  async function copyLink() {
    await core.copy(props.shareinfo.url)
    close()
  }

  return items
}

/** The state of `moment-share` for a list of moments. */
export function useSharedMoment() {
  const showshare = ref(false)
  const shareinfo = shallowRef(emptyShareInfo())

  function share(moment: Moment) {
    if (!moment.id)
      return
    shareinfo.value = shareInfoOf(moment)
    showshare.value = true
  }

  return { showshare, shareinfo, share }
}
