/*
 * Runs the form for a friend request. The uid from the page address leads to `load`, which fills
 * the form and derives `applyState` from the relation. That state decides what `domakefriend`
 * does: 'idle' sends the request, 'sent' does nothing, and 'friended' opens the dialog. The state
 * also moves on after a successful reply, or when an event reports that this member has become a
 * friend. `unsaved` compares the note and the remark with the last marked state and also keeps
 * submissions from overlapping.
 */
import { reactive, ref, shallowRef } from 'vue'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { useEvent } from '@/platform/events'
import { onLoad, usePage } from '@/platform/pages'
import { positiveInteger } from '@/shared/positiveInteger'
import { useRootStore } from '@/store/root'
import { reconcileContactsAfterServerSuccess } from '@/utils/members/contactsReconcile'

/** The relation between two members. */
interface Relation {
  /** 0 if there is none */
  id: number
  /** above 0 while a friend request is pending, below 0 after it was declined */
  apply?: number
  /** 1 if they are friends */
  status?: number
  note?: string
  remark?: string
}

/** The reply of "member/makefriend". */
interface FriendApplication {
  title: string
  member: { uid: number, nickname: string }
  friend: Relation
}

type ApplyState = 'idle' | 'sent' | 'friended'

function initialState({ apply = 0, status }: Relation): ApplyState {
  // Friendship is tested first, because an accepted request can still have `apply` 1 and would
  // otherwise count as 'sent'.
  if (status === 1)
    return 'friended'
  return apply > 0 ? 'sent' : 'idle'
}

/** Members who accept everybody, or who have sent a request too, become friends at once. Only the text of the reply tells. */
function stateAfter({ redirect, message }: ServerReply): ApplyState {
  // Either sign is enough: a redirect to the dialog, or one of the two texts. Any other success
  // counts as a request that waits for an answer.
  const isFriend = redirect?.includes('dialog') || /添加成功|Added successfully/.test(String(message))
  return isFriend ? 'friended' : 'sent'
}

export function useApply() {
  const page = usePage()
  const title = ref('申请添加好友')
  const applyState = ref<ApplyState>('idle')
  const postdata = reactive({ uid: 0, applyfriend: 'true', note: '申请添加为好友', remark: '' })
  const loaded = shallowRef(false)
  const unsaved = useUnsaved(() => [postdata.note, postdata.remark])
  const { busy: submitting, runExclusive } = unsaved

  onLoad(({ uid }) => {
    postdata.uid = positiveInteger(uid)
    if (postdata.uid)
      void load()
    else
      core.toast('无效的用户编号', 'back')
  })

  // The other member may answer while the page is open.
  useEvent('SyncFriendList', (change) => {
    // The defaults cover an event without data or with missing fields, which then matches no
    // reason.
    const { reason, peer } = { reason: '', peer: 0, ...change }
    if (peer === postdata.uid && /^friend-(?:accept|add)$/.test(reason))
      applyState.value = 'friended'
  })

  async function load() {
    // `loaded` is set after a failure too, so the page doesn't wait forever.
    const reply = await core.ask<FriendApplication>('member/makefriend', { uid: postdata.uid }).finally(() => loaded.value = true)
    if (!reply)
      return
    const { member, friend } = reply
    // A declined request (`apply` -1) counts here as well, so its note and remark come back for
    // another try. Without an earlier request the form gets an introduction and the nickname.
    const hasApplied = friend.id > 0 && !!friend.apply
    title.value = reply.title
    page.setTitle(reply.title)
    postdata.uid = member.uid
    postdata.note = hasApplied ? friend.note ?? '' : `我是${useRootStore().userName}`
    postdata.remark = hasApplied ? friend.remark ?? '' : member.nickname
    applyState.value = initialState(friend)
    // Has to follow the assignments above, or the prefilled texts would count as unsaved input.
    unsaved.markSaved()
  }

  async function domakefriend() {
    if (submitting.value || applyState.value === 'sent')
      return
    if (applyState.value === 'friended') {
      core.navito('dialog/index', { cid: postdata.uid, type: 'normal' })
      return
    }
    if (!postdata.note) {
      core.toast('请输入申请理由')
      return
    }
    await runExclusive(send)
  }

  async function send() {
    try {
      take(await core.post<ServerReply>('member/makefriend', { ...postdata }, { mask: true, quiet: true }))
    }
    catch (error) {
      // Errors other than failed calls are passed on. A failed call gives a message here, except
      // for the reason 'session'.
      if (!(error instanceof CallFailed))
        throw error
      if (error.reason !== 'session')
        core.toast('网络异常，请稍候重试')
    }
  }

  function take(reply: ServerReply) {
    if (!core.isSuccess(reply)) {
      core.report(reply)
      return
    }
    applyState.value = stateAfter(reply)
    unsaved.markSaved()
    // Contacts are reconciled only for a friendship that exists at once, not for a request that is
    // still waiting.
    if (applyState.value === 'friended')
      reconcileContactsAfterServerSuccess('friend-add')
    core.toast(String(reply.message ?? ''), undefined, 'success')
  }

  return { title, loaded, applyState, submitting, postdata, domakefriend }
}
