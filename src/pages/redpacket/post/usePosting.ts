import { ref } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { core } from '@/core'
import { emitInTabs } from '@/core/browserTabs'
import { CallFailed } from '@/core/callFailed'
import { holdMask } from '@/core/loadingMask'
import { inPlace } from '@/core/openModes'
import { usePage } from '@/platform/pages'
import { isRecord } from '@/shared/values'
import { formatRedpacketSimpleContent } from '@/utils/chat/redpacketPreview'
import { type CashierQuery, moveToCashier, openCashier } from '@/utils/money/cashier'
import type { OrderReply } from '@/utils/money/cashier.dto'
import { luckyBagError, hasTooMany, readAmount, readCounts } from './packetForm'
import type { PostForm } from './useForm'

/** ms after which the cashier should have opened; longer than any message that is shown before it */
const CASHIER_TIMEOUT = 6000

/** Creates an order from the form and opens the cashier for it. */
export function usePosting({ chat, origin, taskFields, isGroup, isTask, data, form, defaultRemark }: PostForm) {
  const posting = ref(false)
  /** the order that hasn't been paid yet */
  const pending = ref<CashierQuery>()
  const { isOnTop } = usePage()

  const cashierTimeout = useDelay(() => {
    posting.value = false
    if (isOnTop())
      core.toast('支付页面未打开，可点击继续支付')
  }, CASHIER_TIMEOUT)

  /** Opens the cashier for the existing order, without creating another one. */
  function continuePendingPayment(query: CashierQuery) {
    posting.value = true
    cashierTimeout.restart()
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
    cashierTimeout.restart()
    moveToCashier(pending.value, message.message || '创建成功')
  }

  async function submit(amount: number, asset?: 'netpoints') {
    const remark = form.remark.trim() ? form.remark : defaultRemark.value
    const target = isGroup.value ? { gid: chat.cid } : { uid: chat.cid }
    posting.value = true
    const release = holdMask('正在创建...')
    try {
      const { type, touid } = form
      const body = { redpacketpost: 'true', amount, counts: readCounts(form), touid, type, remark, ...target, ...taskFields(), ...asset && { asset } }
      const reply = await core.post<OrderReply | null>('redpacket/post', body, { quiet: true })
      release()
      take(reply, remark)
    }
    catch (error) {
      release()
      if (!(error instanceof CallFailed))
        throw error
      core.toast('网络异常，未能确认订单，请稍后重试')
    }
    finally {
      // Until the cashier has opened, another tap would create a second packet.
      posting.value = pending.value !== undefined
    }
  }

  /** The checks before each packet. */
  function begin(error: string, send: () => unknown) {
    if (posting.value)
      return
    if (pending.value)
      return continuePendingPayment(pending.value)
    if (error)
      return core.toast(error)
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
    begin(luckyBagError(form), () => submit(Math.round(readAmount(form.amount)! * 100) / 100, 'netpoints'))
  }

  return { posting, pending, doPostRedpacket, doPostFudai }
}
