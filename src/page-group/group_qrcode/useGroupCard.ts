/*
 * Loads a group's details and holds the state that the card, its menu and its poster share.
 * Loading takes two requests: the details come first, then the launch data of the mini program,
 * whose QR code replaces the one in the details. Both requests carry the viewer's uid as the
 * inviter. Sharing and copying work on what has been loaded.
 */
import { computed, ref, shallowRef } from 'vue'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import type { GroupWxappLaunchMeta } from '@/core/groups/groups.dto'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import { positiveInteger } from '@/shared/positiveInteger'
import { shareIntoChat } from '@/utils/chat/shareIntoChat'
import { requireSignIn } from '@/utils/signIn/requireSignIn'
import type { GroupDetailReply } from '../detail/groupDetail.dto'

const MAX_AVATARS = 9
const DEFAULT_AVATAR = '/static/default.png'

interface CodeReply extends Partial<GroupWxappLaunchMeta> {
  qrcode?: string
  scene?: string
}

/** A card with a QR code, to invite others to the group. */
export function useGroupCard() {
  const gid = ref(0)
  /** launch data to open the group as a mini program; empty until loaded */
  const wxaMeta = shallowRef<CodeReply>({})
  const inviter = () => positiveInteger(core.userinfo.uid)
  const { data, failed, load } = usePageData(() => core.get<GroupDetailReply | ServerReply>('group/detail', { gid: gid.value, fromuid: inviter() }))

  const avatars = computed(() => data.value?.members.map(({ avatar, pic }) => avatar || pic || core.system.defaultimg) ?? [])
  // The index wraps around, so three avatars fill the nine places as 1 2 3 1 2 3 1 2 3. Without
  // avatars, `index % 0` is NaN, the lookup gives undefined and each place gets the default
  // picture.
  const nineMembers = computed(() => Array.from({ length: MAX_AVATARS }, (_, index) => avatars.value[index % avatars.value.length] ?? DEFAULT_AVATAR))

  // The details must be there first, because the second step writes its QR code into them.
  const initData = async () => await load() && loadWxaSunQrcode()

  async function loadWxaSunQrcode() {
    const reply = await core.ask<CodeReply>('group/wxaSunQrcode', { gid: gid.value, fromuid: inviter() }, { stay: true })
    if (!reply)
      return
    wxaMeta.value = reply
    // Without a code in this reply, the one from the details stays.
    if (reply.qrcode && data.value)
      data.value = { ...data.value, qrcode: reply.qrcode }
  }

  onLoad((query) => {
    gid.value = positiveInteger(query.gid)
    if (gid.value)
      void initData()
    else
      core.toast('参数错误', 'back')
  })

  async function openShareToChat() {
    if (!data.value || !requireSignIn('登录后可分享群聊'))
      return
    const { shareinfo, group } = data.value
    if (!shareinfo.url) {
      core.toast('暂无可分享的群链接')
      return
    }
    const { title, url, cover, desc } = shareinfo
    // Without avatars this is 0, and spreading 0 adds no `avatars` field.
    const members = avatars.value.length && { avatars: JSON.stringify(avatars.value.slice(0, MAX_AVATARS)) }
    await shareIntoChat({ title: title || group.name || '群聊', url, cover, desc: desc || group.description, force_group_card: 1, ...members }, { spct: '[链接]' })
  }

  function doCopy(entry: string) {
    if (entry)
      void core.copy(entry)
    else
      core.toast('链接不存在')
  }

  return { gid, data, failed, wxaMeta, nineMembers, inviter, initData, openShareToChat, doCopy }
}

export type GroupCard = ReturnType<typeof useGroupCard>
