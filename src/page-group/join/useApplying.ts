/*
 * Loads the member's latest application into a form and submits it. The page's query is resolved
 * into `request`, which both the loading and the submission send. Before submitting, the fee, the
 * text and the position are checked in this order, and the first check that fails ends it without
 * a request.
 */
import { ref } from 'vue'
import { usePageData } from '@/composables/usePageData'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import { resolveGroupInviteContext } from '@/core/groupInviteContext'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import { payForJoining } from '../joinOrder'
import { joinPlace } from '../joinPlace'
import type { GroupJoinFormData } from './groupJoin.dto'

/** Applies to join a group, passing on who invited the member. */
export function useApplying() {
  const data = ref<GroupJoinFormData>({
    title: '申请进群',
    group: { id: 0, name: '', fee: 0, localjoin_mode: 0 },
    applyinfo: { id: 0, content: '', status: 0, remark: '' },
  })
  const unsaved = useUnsaved(() => data.value.applyinfo.content)
  const { busy: submiting, runExclusive } = unsaved
  let request = {}
  const { failed, load } = usePageData(() => core.get<GroupJoinFormData | ServerReply>('group/join', request))

  async function initData() {
    const reply = await load()
    if (!reply)
      return
    data.value = reply as GroupJoinFormData
    // The loaded text is the new starting point, not an edit by the member.
    unsaved.markSaved()
  }

  onLoad((query) => {
    const { gid, fromuid, invite_uid, invite_source } = resolveGroupInviteContext(query, core.parseMiniProgramScene)
    if (!gid) {
      core.toast('无效的群组信息', 'back')
      return
    }
    // `invite_uid` wins over `fromuid`, which is used only if the former is empty or 0.
    request = { gid, invite_uid: invite_uid || fromuid, invite_source }
    void initData()
  })

  const doApplyJoin = () => runExclusive(async () => {
    const { group, applyinfo: { content } } = data.value
    if (group.fee > 0 && core.guardIosProductPayment())
      return
    if (!content) {
      core.toast('请认真填写进群申请')
      return
    }
    const place = await joinPlace(group.localjoin_mode)
    // An empty object means that no position is needed and passes; only undefined stops here.
    if (!place)
      return
    const reply = await core.post<ServerReply>('group/join', { ...request, gid: group.id, applyjoin: 'true', data: { content }, ...place })
    const { message, type, redirect } = reply
    // Has to come before the check for success: an order also has the type "success", but its
    // `message` is an object and would be shown as "[object Object]".
    if (payForJoining(reply))
      unsaved.markSaved()
    else if (type === 'success')
      unsaved.finish(String(message ?? ''))
    else
      core.toast(String(message ?? ''), redirect, type)
  })

  return { data, failed, submiting, initData, doApplyJoin }
}
