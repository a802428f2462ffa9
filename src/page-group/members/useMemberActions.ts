import { reactive, ref, watch } from 'vue'
import type { MemberActionChoice } from '@/components/members/MemberActionsModal.vue'
import { useBusy } from '@/composables/useBusy'
import { useLatestRequest } from '@/composables/useLatestRequest'
import { core } from '@/core'
import type { GroupMember } from '@/core/groups/groups.dto'
import type { ServerReply } from '@/core/reply.dto'
import { emit } from '@/platform/events'
import { pageStack } from '@/platform/pages'
import type { ManagedAction, MemberAction } from '@/shared/groups/memberRules'
import { buildMemberActions } from '@/shared/groups/memberRules'
import { toInteger } from '@/shared/values'
import { changeOrReload } from '@/utils/requests/changeOrReload'
import type { MemberList } from './useMemberList'

const nobody: GroupMember = { uid: 0, nickname: '', avatar: '', status: 0, ismanager: 0, notalking: 0 }

/** The actions of managers. The member's current state is loaded before each one, because the row may be outdated. */
export function useMemberActions({ gid, data, invalidateMembersCache, resetAndReload, removeMemberRow, fetchMemberInfo }: MemberList) {
  const edititem = reactive({ user: nobody, clearchat: false, reject: false })
  const showmodal = ref<'' | 'memberactions' | 'kickout'>('')
  const memberActionsInitialStep = ref<'actions' | 'mute'>('actions')
  const { busy, runExclusive } = useBusy()
  const openings = useLatestRequest()

  function doEditCancel() {
    Object.assign(edititem, { user: nobody, clearchat: false, reject: false })
    showmodal.value = ''
  }

  watch(() => data.value.group.ismanager, (isManager) => {
    if (!isManager)
      doEditCancel()
  })

  const mayDo = (member: GroupMember, action: MemberAction) =>
    buildMemberActions({ userId: core.userinfo.uid }, member, data.value.group).includes(action)
  const refuse = () => core.toast('您无权操作该成员')

  function openMember(uid: number, fg?: number) {
    core.navito('member/index', { uid, fg })
  }

  const doTouch = ({ uid, cid }: GroupMember) => openMember(uid, cid)

  async function doEdit({ uid }: GroupMember) {
    if (!data.value.group.ismanager)
      return openMember(uid, gid.value)
    await open(uid, 'remove', 'actions')
  }

  /** Opens the sheet or confirmation of an action, if the viewer may do it and has chosen nobody else meanwhile. */
  async function open(uid: number, action: MemberAction, step?: 'actions' | 'mute') {
    const isLatest = openings.begin()
    const member = await fetchMemberInfo(uid)
    if (!member || !isLatest())
      return
    if (!mayDo(member, action))
      return refuse()
    edititem.user = member
    memberActionsInitialStep.value = step ?? 'actions'
    showmodal.value = step ? 'memberactions' : 'kickout'
  }

  async function onListAction({ user: { uid }, op }: { user: GroupMember, op: ManagedAction }) {
    if (op === 'remove' || op === 'mute')
      return open(uid, op, op === 'mute' ? 'mute' : undefined)
    const member = await fetchMemberInfo(uid)
    if (member)
      await doSetManager(member, op === 'set_admin' ? 1 : 0)
  }

  async function onModalAction(choice: MemberActionChoice<unknown>) {
    switch (choice.op) {
      case 'remove': showmodal.value = 'kickout'; break
      case 'mute': return doForbidden(choice.forbiddenIndex)
      case 'mention': return doMention()
      default: return doSetManager(edititem.user, choice.op === 'set_admin' ? 1 : 0)
    }
  }

  /** Sends one request at a time. Returns the reply only when it is a success. */
  const change = (user: GroupMember, fields: object) => runExclusive(async () => {
    const sending = core.post<ServerReply>('group/members', { gid: data.value.group.id, uid: user.uid, ...fields })
    const reply = await changeOrReload(sending, async () => {
      if (await hasChanged(user))
        core.toast('设置成功！', undefined, 'success')
    })
    invalidateMembersCache()
    if (core.isSuccess(reply))
      return reply
    core.report(reply)
    // The refusal may be due to what another manager has done.
    void hasChanged(user)
  })

  /** Loads the member's present state, and closes what is open for an outdated one. False for a member who has left. */
  async function hasChanged(user: GroupMember): Promise<boolean> {
    invalidateMembersCache()
    const member = await fetchMemberInfo(user.uid)
    const isSame = member?.ismanager === user.ismanager && member.notalking === user.notalking
    if (!isSame)
      closeFor(user)
    return !isSame && member !== undefined
  }

  const tell = ({ message }: ServerReply) => core.toast(String(message ?? ''), undefined, 'success')

  /** Closes what is open for this member, but not what has been opened for another one since. */
  function closeFor({ uid }: GroupMember) {
    if (edititem.user.uid === uid)
      doEditCancel()
  }

  async function doSetManager(user: GroupMember, ismanager: 0 | 1) {
    if (!data.value.group.isfounder)
      return refuse()
    if (Number(user.ismanager > 0) === ismanager) {
      closeFor(user)
      return core.toast('设置成功！', undefined, 'success')
    }
    const reply = await change(user, { op: 'setmanager', ismanager })
    if (!reply)
      return
    closeFor(user)
    tell(reply)
    await resetAndReload()
  }

  async function doForbidden(forbidden: number) {
    const { user } = edititem
    const reply = await change(user, { op: 'setforbidden', forbidden })
    if (!reply)
      return
    closeFor(user)
    tell(reply)
    await fetchMemberInfo(user.uid)
  }

  async function doRemove() {
    const { user, clearchat, reject } = edititem
    const reply = await change(user, { auditsubmit: 'true', remove: 1, clearchat: Number(clearchat), reject: Number(reject) })
    if (!reply)
      return
    closeFor(user)
    removeMemberRow(user.uid)
    tell(reply)
  }

  /** Mentions the member in the group's chat: in the open chat page if there is one, or else in a new one. */
  function doMention() {
    const { uid, nickname } = edititem.user
    doEditCancel()
    const beneath = pageStack.value.findLast(({ path }) => path === 'page-dialog/index')?.query
    if (beneath?.type === 'group' && toInteger(beneath.cid) === gid.value)
      emit('DialogPageEmit', { action: 'atUser', data: { uid, nickname } })
    else
      core.navito('dialog/index', { cid: gid.value, type: 'group', atuid: uid, atname: nickname })
  }

  return { edititem, showmodal, memberActionsInitialStep, busy, doEditCancel, doTouch, doEdit, onListAction, onModalAction, doRemove }
}
