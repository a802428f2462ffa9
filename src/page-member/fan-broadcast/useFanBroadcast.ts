/*
 * Sends a message to selected followed members and manages the labels that serve as tabs above
 * their list. The active label filters the list through `useFollowees`, which also holds the
 * selection that both sending and the creation of a label use. Changes to labels are followed by a
 * reload of the labels and the list, so that counts and rows agree. Sending depends on the
 * remaining mass sendings, which are checked when the sheet opens and again when the message is
 * sent.
 */
import { computed, ref, shallowRef } from 'vue'
import { useBroadcastMessage } from '@/components/sheets/BroadcastSheet/useBroadcastMessage'
import { useBusy } from '@/composables/useBusy'
import { useProgressMask } from '@/composables/useProgressMask'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad, onPullDownRefresh } from '@/platform/pages'
import { showActionSheet, showModal } from '@/platform/ui'
import { formatFailReasons } from '@/utils/requests/failReason'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import { sendToAll } from '@/utils/requests/sendToAll'
import type { FollowRow } from '../follow/follow.dto'
import type { CountedLabel, FollowLabelsReply } from '../follow-labels/followLabels.dto'
import { useFollowees } from '../follow-labels/useFollowees'
import { useMassSendingLimit } from '../useMassSendingLimit'

/** Sends one message to many followed members, and sorts them into labels. */
export function useFanBroadcast() {
  const labels = shallowRef<CountedLabel[]>([])
  const activeLabelId = ref(0)
  // `labelId` is a function, so each request reads the label that is active at that time.
  const followees = useFollowees({ route: 'followlabel/following', labelId: () => activeLabelId.value, nobody: '暂无关注用户', nobodyChosen: '当前分组暂无关注用户', keepsSelection: true })
  const { selected, uids, list } = followees

  const { massRemain, checkMassLimit, useMassLimit } = useMassSendingLimit()
  const message = useBroadcastMessage()
  const composeModal = ref(false)
  const upgradeModal = ref(false)
  const { busy: sending, runExclusive: sendAlone } = useBusy()
  const masked = useProgressMask()

  const createModal = ref(false)
  const createName = ref('')
  const { busy: creating, runExclusive: createAlone } = useBusy()

  const tabs = computed(() => [{ key: 0, name: '全部用户' }, ...labels.value.map(({ id, name, member_count }) => ({ key: id, name: `${name || '未命名'}(${member_count})` }))])

  async function loadLabels() {
    const reply = await core.ask<FollowLabelsReply>('followlabel/main', {}, { stay: true })
    if (!reply)
      return
    labels.value = reply.labels
    // The active label may be gone from the new reply. The tab 0 is always there, so it serves as
    // the fallback.
    if (!tabs.value.some(({ key }) => key === activeLabelId.value))
      switchLabel(0)
  }

  const loadLabelsAndLimit = () => Promise.all([loadLabels(), checkMassLimit()])
  onLoad(() => void loadLabelsAndLimit())
  // The list reloads itself.
  onPullDownRefresh(loadLabelsAndLimit)

  function switchLabel(id: number) {
    if (id === activeLabelId.value)
      return
    // Must be set before `reset`, because the request for the first page reads it.
    activeLabelId.value = id
    // The list keeps its selection on a reload, so it has to be cleared here. `confirmCreate` sets
    // the label directly to avoid this.
    selected.value = new Set()
    void list.reset()
  }

  function openCreate() {
    createName.value = ''
    createModal.value = true
  }

  function closeCreate() {
    if (!creating.value)
      createModal.value = false
  }

  const showRefusal = (reply: ServerReply | null, text: string) => core.toast(String(reply?.message || text), reply?.redirect, reply?.type || 'error')

  const post = idempotentPost(loadLabels)

  const confirmCreate = () => createAlone(async () => {
    const name = createName.value.trim()
    if (!name) {
      core.toast('请输入分组名称')
      return
    }
    const reply = await post<ServerReply & { data?: { id: number } }>('followlabel/save', { action: 'create', name, target_uids: uids.value.join() })
    if (reply.type !== 'success') {
      showRefusal(reply, '创建失败')
      return
    }
    createModal.value = false
    core.toast('分组已创建', undefined, 'success')
    const id = reply.data?.id
    // Gives the new label a tab at once, so it is there even if the reload below fails.
    if (id)
      labels.value = [...labels.value, { id, name, member_count: uids.value.length }]
    // The label exists by now, so a failed reload must not prevent the change of tab and the new
    // list.
    await loadLabels().catch(() => {})
    // The selected members are in the new label now, and stay selected.
    activeLabelId.value = id || activeLabelId.value
    await list.reset()
  })

  async function onLongPress({ uid }: FollowRow) {
    // The choice is an index into the labels as they were shown. `labels` may be replaced while
    // the sheet is open, so the array is kept.
    const offered = labels.value
    const choice = await showActionSheet([...offered.map(({ name }) => `移入：${name || '未命名'}`), '移出分组'])
    if (choice === undefined)
      return
    // The last entry, 移出分组, lies behind the labels. With 2 labels its index is 2, where nothing is
    // found, so the id 0 is sent and removes the label.
    const reply = await core.post<ServerReply | null>('followlabel/assign', { label_id: offered[choice]?.id ?? 0, target_uid: uid })
    if (reply?.type !== 'success') {
      showRefusal(reply, '操作失败')
      return
    }
    core.toast('已设置分组', undefined, 'success')
    await Promise.all([loadLabels(), list.refresh()])
  }

  function isLimitReached() {
    // Returns true only after telling the member why, so callers can simply stop.
    if (massRemain.value > 0)
      return false
    if (core.system.auditmode?.status)
      core.toast('今日群发次数已用完')
    else
      upgradeModal.value = true
    return true
  }

  function openCompose() {
    if (isLimitReached())
      return
    message.empty()
    composeModal.value = true
  }

  /** While messages are sent, a mask covers the page, so only the back button gets here. */
  function closeCompose() {
    if (sending.value)
      core.back()
    else
      composeModal.value = false
  }

  const doSend = () => sendAlone(async () => {
    const content = message.content.value
    // Fixes the recipients for the whole run, so that the progress and the total stay consistent.
    const chosen = uids.value
    // `isLimitReached` comes last because it shows a message, which would be wrong when there is
    // nothing to send.
    if (!content || !chosen.length || isLimitReached())
      return
    const { reached, missed, reasons } = await masked('准备发送...', tell => sendToAll(chosen, content, nth => tell(`发送中 ${nth}/${chosen.length}`)))
    // Runs once for a broadcast, however many members were reached, and the result doesn't wait
    // for it.
    void useMassLimit()
    composeModal.value = false
    const summary = `成功 ${reached}，失败 ${missed}`
    // A single failure is enough for the dialog with the reasons. A toast is used only when nobody
    // was missed.
    if (missed)
      void showModal({ title: '群发完成', content: `${summary}\n失败原因：${formatFailReasons(reasons)}`, showCancel: false })
    else
      core.toast(`群发完成：${summary}`, undefined, 'success')
  })

  return { tabs, activeLabelId, followees, selected, massRemain, switchLabel, onLongPress, createModal, createName, creating, openCreate, closeCreate, confirmCreate, message, composeModal, upgradeModal, sending, openCompose, closeCompose, doSend }
}
