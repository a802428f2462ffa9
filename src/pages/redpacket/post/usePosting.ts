import { ref } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { inPlace } from '@/core/openModes'
import { emitInTabs } from '@/core/tabs'
import { isRecord } from '@/shared/values'
import { usePage } from '@/platform/pages'
import { hideMask, showMask } from '@/platform/ui'
import { type CashierQuery, moveToCashier, openCashier } from '@/utils/money/cashier'
import { formatRedpacketSimpleContent } from '@/utils/chat/redpacketPreview'
import type { OrderReply } from '@/utils/money/cashier.dto'
import { useDelay } from '@/composables/useDelay'
import { bagFault, hasTooMany, readAmount, readCounts } from './amounts'
import type { PostForm } from './useForm'

/** More than the longest message before the cashier takes. */
const PATIENCE = 6000

/** Makes one order of the form, and leads to the cashier with it. */
export function usePosting({ chat, origin, taskFields, isGroup, isTask, data, form, defaultRemark }: PostForm) {
  const posting = ref(false)
  /** an order that still waits for its payment */
  const pending = ref<CashierQuery>()
  const { isOnTop } = usePage()

  const patience = useDelay(() => {
    posting.value = false
    if (isOnTop())
      core.toast('支付页面未打开，可点击继续支付')
  }, PATIENCE)

  /** The same order again: no second one is made. */
  function continuePendingPayment(query: CashierQuery) {
    posting.value = true
    patience.restart()
    openCashier(query, inPlace)
  }

  function announce(spct: string) {
    const { group, member } = data.value!
    const place = isGroup.value ? { title: group.name, avatar: group.pic } : { title: member.nickname, avatar: member.avatar }
    emitInTabs('DialogPost', { cid: chat.cid, type: chat.type, ...place, spct, redpacketUnclaimed: true })
  }

  function take(reply: OrderReply | null, remark: string) {
    const { message, type, redirect } = reply ?? {}
    if (type !== 'success')
      return core.toast(typeof message === 'string' && message ? message : '创建失败，请重试', redirect, type)
    if (!isRecord(message) || !message.tid)
      return core.toast('订单创建异常，请重试')
    pending.value = { tid: message.tid, fp: origin.frompage, tp: 'dialog', success_to: origin.successTo }
    announce(formatRedpacketSimpleContent({ type: 'redpacket', value: { remark } }))
    patience.restart()
    moveToCashier(pending.value, message.message || '创建成功')
  }

  async function submit(amount: number, asset?: 'netpoints') {
    const remark = form.remark.trim() ? form.remark : defaultRemark.value
    const target = isGroup.value ? { gid: chat.cid } : { uid: chat.cid }
    posting.value = true
    showMask('正在创建...')
    try {
      const { type, touid } = form
      const body = { redpacketpost: 'true', amount, counts: readCounts(form), touid, type, remark, ...target, ...taskFields(), ...asset && { asset } }
      const reply = await core.post<OrderReply | null>('redpacket/post', body, { quiet: true })
      hideMask()
      take(reply, remark)
    }
    catch (error) {
      hideMask()
      if (!(error instanceof CallFailed))
        throw error
      core.toast('网络异常，未能确认订单，请稍后重试')
    }
    finally {
      // Until the cashier is there, another tap would begin a second packet.
      posting.value = pending.value !== undefined
    }
  }

  /** What any packet has to go through first. */
  function begin(fault: string, send: () => unknown) {
    if (posting.value)
      return
    if (pending.value)
      return continuePendingPayment(pending.value)
    if (fault)
      return core.toast(fault)
    if (hasTooMany(form, data.value!)) {
      form.counts = String(data.value!.maxcounts)
      return core.toast('红包数量过多')
    }
    void send()
  }

  function doPostRedpacket() {
    const amount = readAmount(form.amount)
    begin(amount ? '' : isTask.value ? '请输入正确的福袋个数' : '请输入正确的红包金额', () => submit(amount!))
  }

  function doPostFudai() {
    begin(bagFault(form), () => submit(Math.round(readAmount(form.amount)! * 100) / 100, 'netpoints'))
  }

  return { posting, pending, doPostRedpacket, doPostFudai }
}
