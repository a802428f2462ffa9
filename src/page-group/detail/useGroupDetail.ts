/*
 * Loads a group's details and keeps the state that the page's other composables work on. The
 * page's query is resolved to a group and an inviter on load, and the details are then requested
 * on each show, provided a group was found. Joining, membership and text editing receive the
 * returned object; they reload through initData or patch the loaded details with changeGroup and
 * changeMembership.
 */
import { computed, ref } from 'vue'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import { resolveGroupInviteContext } from '@/core/groupInviteContext'
import type { GroupInfo } from '@/core/groups/groups.dto'
import type { ShareInfo } from '@/core/shareInfo'
import { INVITE_SOURCE_KEY, INVITED_GROUP_KEY, REFERRER_KEY } from '@/core/storageKeys'
import { useEvent } from '@/platform/events'
import { onLoad, onShow } from '@/platform/pages'
import { storage } from '@/platform/storage'
import type { GroupDetailReply } from './groupDetail.dto'
import { isLoginRequiredResponse } from './loginRequired'

const MAX_AVATARS = 9

/** The group's details, reloaded whenever the page is shown. */
export function useGroupDetail() {
  const gid = ref(0)
  // A plain object that is filled in place on load. Composables take a reference to it during
  // setup, so replacing it would leave them with the initial values.
  const invitation = { invite_uid: 0, invite_source: 'link' }
  /** "dialog" when the page was opened from the group's chat */
  const frompage = ref('')
  const needLogin = ref(false)
  const { data, failed, load: initData } = usePageData(async () => {
    const reply = await core.get<GroupDetailReply>('group/detail', { gid: gid.value })
    // Set anew by each load, so the sign-in state disappears once a later reply succeeds.
    needLogin.value = core.isServerReply(reply) && isLoginRequiredResponse(reply)
    return reply
  })
  const shareinfo = computed(() => data.value ? readShareInfo(data.value) : core.initshare('', ''))

  const isMember = computed(() => data.value?.groupmember.status === 1)
  // The check of the viewer's own uid keeps a visitor who isn't signed in from matching a group by
  // an empty uid.
  const isFounder = computed(() => Boolean(core.userinfo.uid) && data.value?.group.uid === core.userinfo.uid)

  onLoad((query) => {
    // Removed before the query is checked, so an invalid link doesn't leave the group of an
    // earlier invitation behind.
    storage.remove(INVITED_GROUP_KEY)
    const context = resolveGroupInviteContext(query, core.parseMiniProgramScene)
    if (!context.gid) {
      core.toast('无效的群组信息', 'back')
      return
    }
    gid.value = context.gid
    storage.set(INVITED_GROUP_KEY, context.gid)
    // An explicit fp wins. Otherwise a query such as cid=5&type=group marks the chat as the
    // origin, while a cid without that type doesn't.
    frompage.value = query.fp || (query.cid && query.type === 'group' ? 'dialog' : '')

    invitation.invite_source = context.invite_source
    invitation.invite_uid = context.invite_uid || context.fromuid
    storage.set(INVITE_SOURCE_KEY, context.invite_source)
    // Without an inviter the referrer stored earlier stays as it is.
    if (invitation.invite_uid) {
      core.agentid = invitation.invite_uid
      storage.set(REFERRER_KEY, invitation.invite_uid)
    }
  })
  onShow(() => {
    // The group is still 0 after an invalid link, and then nothing is requested.
    if (gid.value)
      void initData()
  })

  // A manager has accepted the viewer's application.
  useEvent('SRdialog', ({ dialogtype, dialogid, joinGroup }) => {
    if (joinGroup && dialogtype === 'group' && dialogid === gid.value && !isMember.value)
      void initData()
  })

  // Merges the changes into a copy of the loaded details and keeps the other fields. Before the
  // first load there is nothing to change, so the call has no effect.
  function changeGroup(changes: Partial<GroupInfo>) {
    if (data.value)
      data.value = { ...data.value, group: { ...data.value.group, ...changes } }
  }

  function changeMembership(changes: Partial<GroupDetailReply['groupmember']>) {
    if (data.value)
      data.value = { ...data.value, groupmember: { ...data.value.groupmember, ...changes } }
  }

  return { gid, invitation, frompage, data, needLogin, failed, shareinfo, isMember, isFounder, initData, changeGroup, changeMembership }
}

export type GroupDetail = ReturnType<typeof useGroupDetail>

function readShareInfo({ shareinfo: { title, url, cover, desc }, members }: GroupDetailReply): ShareInfo {
  const memberAvatars = members.slice(0, MAX_AVATARS).map(({ avatar, pic }) => avatar || pic || core.system.defaultimg)
  // With 12 members the first 9 pictures are passed on. With none, the length 0 is spread, which
  // adds nothing, so the property is absent rather than an empty list.
  return { ...core.initshare(title, url, cover, desc), ...memberAvatars.length && { memberAvatars } }
}
