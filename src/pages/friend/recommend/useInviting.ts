/*
 * Connects the candidate list, the selection and automatic joining around one group id. The page
 * parameters set that id, and the parts read it through getters, so loading starts after it is
 * known. Friends who have joined are marked in the list and leave the selection together.
 */
import { ref } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import { positiveInteger } from '@/shared/positiveInteger'
import { useRootStore } from '@/store/root'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import { useAutoJoin } from './useAutoJoin'
import { useInviteCandidates } from './useInviteCandidates'
import { useSelection } from './useSelection'

interface InviteReply extends ServerReply {
  meta?: {
    success_uids?: number[]
    /** have received a link, but aren't in the group yet */
    invited_uids?: number[]
  }
}

/** The state of the page where friends are selected and invited into a group. */
export function useInviting() {
  const gid = ref(0)
  // Shared with useAutoJoin: any value but '' keeps submitInvite from starting.
  const inviting = ref<'' | 'invite' | 'auto'>('')
  const candidates = useInviteCandidates(() => gid.value)
  const selection = useSelection(() => gid.value, candidates)
  const { selectedUids, dropSelected } = selection
  const post = idempotentPost()

  function onJoined(uids: number[]) {
    candidates.markJoined(uids)
    dropSelected(uids)
  }

  const auto = useAutoJoin({ gid: () => gid.value, selectedUids, inviting, onJoined })

  onLoad(({ gid: given, cid, type }) => {
    if (!useRootStore().hasLogin) {
      core.toast('请先登录', 'login')
      return
    }
    // A valid gid wins; cid stands in for it when the page was opened with type "group".
    gid.value = positiveInteger(given) || (type === 'group' ? positiveInteger(cid) : 0)
    if (!gid.value) {
      core.toast('无效的群组信息', 'back')
      return
    }
    void candidates.load()
    void auto.loadBalance()
  })

  async function submitInvite() {
    if (!selectedUids.value.length || inviting.value)
      return
    inviting.value = 'invite'
    // A late answer to "select all" may change the selection while the question is open.
    const uids = selectedUids.value
    try {
      if (await core.confirm('确定要邀请已选择的好友进群吗？', '批量邀请好友'))
        await invite(uids)
    }
    finally {
      inviting.value = ''
    }
  }

  async function invite(uids: number[]) {
    // The recipients are sorted in a copy, so the same friends picked in another order give the
    // same list, and the selection keeps its own order.
    const { type, message, redirect, meta } = await post<InviteReply>('friend/recommend', { gid: gid.value, dorecommend: 'true', uids: uids.join() }, { recipients: [...uids].sort() }, { gid: gid.value })
    core.toast(String(message ?? ''), type === 'success' ? undefined : redirect, type)
    if (type !== 'success')
      return
    // Without success_uids the whole request counts as joined; an empty list means that nobody has
    // joined yet.
    onJoined(meta?.success_uids ?? uids)
    // Those who were sent a link leave the selection but aren't marked as joined.
    dropSelected(meta?.invited_uids ?? [])
  }

  return { inviting, candidates, selection, auto, submitInvite }
}
