/*
 * Opens the paid tools of a group, or explains why they are closed. Each opener first asks the
 * server whether the subscription is active; if not, members see a refusal and the founder is
 * offered the plans. Choosing a plan with payMaterial posts an order and moves on to the cashier
 * when something is left to pay.
 */
import { ref, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { onTop } from '@/core/openModes'
import { isRecord } from '@/shared/values'
import { moveToCashier } from '@/utils/money/cashier'
import type { OrderReply } from '@/utils/money/cashier.dto'
import type { ConversationRecord } from '../conversation/types'

/** A subscription for the group tools. */
export interface GroupToolsPlan {
  desc: string
  price: number
}

/**
 * The material library, points and courses of a group. They are sold as one subscription, which only the founder can
 * buy.
 */
export function useGroupTools(chat: ConversationRecord, isFounder: () => boolean) {
  const materialPayType = shallowRef<GroupToolsPlan[]>([])
  const isOffered = ref(false)
  const { runExclusive } = useBusy()
  // Checking and paying have separate locks, so a check that is still running doesn't block a
  // payment.
  const { runExclusive: checkAlone } = useBusy()

  const openIfPaid = (open: () => unknown, refusal: string) => checkAlone(async () => {
    const { open: isOpen, reply } = await core.checkGroupMaterialOpen(chat.chatid)
    if (isOpen)
      return open()
    if (!isFounder())
      return core.toast(refusal)
    // An expired subscription is announced, but the founder still gets the plans afterwards.
    if (reply.status === 2)
      core.toast('群素材库/群积分/群课程已到期')
    await selectOpenTime()
  })

  const gid = () => chat.chatid
  const openGroupCourse = () => chat.type === 'group' && openIfPaid(() => core.navito('group/course-list', { gid: gid() }), '群主暂未开通群课程')
  const openMaterial = () => openIfPaid(() => core.navito('material/index', { gid: gid() }), '群主暂未开启功能')
  const openPoints = () => openIfPaid(() => core.navito('/page-group/points', { gid: gid(), uid: chat.owner }), '群主暂未开启功能')

  async function selectOpenTime() {
    const reply = await core.post<{ status?: boolean, data?: GroupToolsPlan[], message?: string }>('groupmaterial/paylist')
    // An empty list counts as a failure, so the offer never opens without plans.
    if (!reply.status || !reply.data?.length) {
      core.toast(reply.message || '请刷新重试')
      return
    }
    // The plans are set before the offer is shown. Their order matters, because payMaterial sends
    // the index of the chosen plan to the server.
    materialPayType.value = reply.data
    isOffered.value = true
  }

  const payMaterial = (selectedType: number) => runExclusive(async () => {
    const plan = materialPayType.value[selectedType]
    // An index outside the list does nothing. Plans with a price of 0 skip the iOS payment guard.
    if (!plan || (plan.price > 0 && core.guardIosProductPayment()))
      return
    // The offer closes before the request, so it is also gone when the order fails.
    isOffered.value = false
    const reply = await core.post<OrderReply>('groupmaterial/open', { gid: gid(), uid: chat.owner, selectedType, openpost: true })
    const { message, redirect, type } = reply
    // A successful order carries a record as its message; plain text there is shown as a toast
    // instead.
    if (!core.isSuccess(reply) || !isRecord(message)) {
      core.toast(String(message ?? ''), redirect, type)
      return
    }
    // Only an order with a tid goes to the cashier; otherwise the server's message is the final
    // result.
    if (message.tid)
      moveToCashier({ tid: message.tid, tp: 'dialog' }, message.message, onTop)
    else
      core.toast(message.message)
  })

  return { materialPayType, isOffered, openGroupCourse, openMaterial, openPoints, selectOpenTime, payMaterial }
}
