/*
 * Loads a member's business card and runs its buttons: follow, call, chat and share. `viewUid` is
 * settled in onLoad before `load` runs, because the request reads it at that moment; the chat, the
 * follow page and the shared link use it too.
 */
import { computed, ref } from 'vue'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import { webLink } from '@/core/addresses'
import { fileOf } from '@/platform/files'
import { onLoad } from '@/platform/pages'
import { share } from '@/platform/sharePanel'
import { positiveInteger } from '@/shared/positiveInteger'
import type { CardHomepage } from './homepage.dto'

export function useHomepage() {
  const viewUid = ref(0)
  const { data, failed, load } = usePageData(() => core.get<CardHomepage>('album/homepage', { uid: viewUid.value }))
  const isOwn = computed(() => viewUid.value === core.userinfo.uid)

  onLoad(({ uid }) => {
    // Without a valid uid in the query, the viewer's own card is opened.
    viewUid.value = positiveInteger(uid) || core.userinfo.uid
    void load()
  })

  function onFollowTap() {
    if (data.value?.is_followed)
      core.toast('已关注')
    else
      core.navito('member/index', { uid: viewUid.value })
  }

  function doCall() {
    // Spaces would break the tel link: "555 0100" becomes "tel:5550100". A masked number is caught
    // before dialling, and an empty one does nothing.
    const phone = (data.value?.phone_number ?? '').replace(/\s/g, '')
    if (phone.includes('*'))
      core.toast('加好友或等待对方通过后可拨号')
    else if (phone)
      core.navito(`tel:${phone}`)
  }

  function openChat() {
    if (core.userinfo.uid)
      core.navito('dialog/index', { cid: viewUid.value, type: 'normal' })
    else
      core.toast('请先登录')
  }

  async function onShare() {
    const { nickname = '', avatar_url = '' } = data.value ?? {}
    const url = webLink(core.page('album/homepage', { uid: viewUid.value }))
    // A picture that can't be fetched is left out, and the card is shared without it.
    const picture = avatar_url ? await fileOf(avatar_url).catch(() => undefined) : undefined
    const answer = await share({ text: `${nickname}的名片`, url, picture }).catch(() => undefined)
    if (answer === 'copied')
      core.toast('已复制到剪切板')
    else if (answer)
      core.toast('分享成功', undefined, 'success')
    else
      core.toast('已取消分享')
  }

  return { viewUid, data, failed, load, isOwn, onFollowTap, doCall, openChat, onShare }
}
