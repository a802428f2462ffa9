/*
 * Prepares and sends a transfer of balance, points or lucky-bag points to one member. `onLoad`
 * works out the receiver, whose uid `load` then uses to get the names, fees and limits that the
 * computed values read. `saveTransfer` checks the real name first and the points quota second,
 * then posts the form and hands the reply to `follow`. That opens the cashier for a new order or
 * shows the server's text.
 */
import { computed, reactive, ref } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { usePageData } from '@/composables/usePageData'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { decoded } from '@/platform/decoded'
import { onLoad, onShow, usePage } from '@/platform/pages'
import { isRecord } from '@/shared/values'
import { luckyBagName, pointsName } from '@/utils/money/accountNames'
import { moveToCashier } from '@/utils/money/cashier'
import { credit1Breakdown, netpointsBreakdown } from './fees'
import { quotaError } from './quota'
import type { TransferData, TransferMode, TransferReply } from './transfer.dto'

/** ms in which the member can read the toast before the verification page opens */
const VERIFY_DELAY = 800

/** Some servers still call a gift a transfer in their titles. */
const titleOf = (title: string) => title.replaceAll('转账', '转赠') || '转赠'

export function useTransfer() {
  const { isOnTop } = usePage()
  const receiver = ref(0)
  let fp = ''
  const { data, failed, load } = usePageData(async (): Promise<TransferData | ServerReply> => {
    const reply = await core.get<TransferData | ServerReply>('credit/transfer', { uid: receiver.value })
    // A plain server reply has none of the fields renamed below, so it is passed on untouched.
    if (core.isServerReply(reply))
      return reply
    return { ...reply, title: titleOf(reply.title), creditname: pointsName(reply.creditname), netpointsname: luckyBagName(reply.netpointsname) }
  })
  const postdata = reactive({
    amount: '',
    remark: '',
    mode: 'credit2' as TransferMode,
    /** 1 at first; then the list of ticked values, as a tick box sends it */
    makefriend: 1 as 1 | string[],
  })
  const unsaved = useUnsaved(() => [postdata.amount, postdata.remark])
  const { busy, runExclusive } = unsaved

  // Balance is offered even before the data has loaded; the other two depend on the server's
  // switches.
  const modes = computed(() => {
    const { transfer1, creditname, netpointsTransfer, netpointsname } = data.value ?? {}
    return [
      { key: 'credit2' as const, name: '余额' },
      ...transfer1 ? [{ key: 'credit1' as const, name: creditname ?? '' }] : [],
      ...netpointsTransfer ? [{ key: 'netpoints' as const, name: netpointsname ?? '' }] : [],
    ]
  })
  // False until data has loaded, so `onShow` adds no request of its own before that.
  const needRealname = computed(() => data.value !== undefined && data.value.transferRequireRealname && !data.value.realnameVerified)
  // Balance has no breakdown. For points, an entry of 12 at 5 % gives 12.6 deducted, 0.6 fee and
  // 12 received.
  const breakdown = computed(() => {
    const { amount, mode } = postdata
    if (mode === 'credit1')
      return credit1Breakdown(amount, data.value?.credit1transfercashfee)
    return mode === 'netpoints' ? netpointsBreakdown(amount, data.value?.netpointsTransferCashfee) : undefined
  })
  // Turns the two forms of `makefriend` into a boolean: the initial 1 and a list with '1' are on,
  // an empty list is off.
  const makesFriend = computed({
    get: () => postdata.makefriend === 1 || postdata.makefriend.includes('1'),
    set: (on) => { postdata.makefriend = on ? ['1'] : [] },
  })

  onLoad(({ uid, cid, type, q, fp: from = '' }) => {
    fp = from
    if (cid && type !== 'normal') {
      core.toast('仅支持向个人转赠', 'back')
      return
    }
    // The uid inside the link `q` wins over `cid`, and that over `uid`. Text that isn't a number
    // becomes 0, which is refused below.
    receiver.value = Number(core.urlParams(decoded(q ?? ''), 'uid') || cid || uid) || 0
    if (receiver.value)
      void load()
    else
      core.toast('无效的用户信息', 'back')
  })
  // The member may have verified their real name on another page.
  onShow(() => {
    if (needRealname.value)
      void load()
  })

  const verifying = useDelay(() => {
    // Looked up when the delay ends, because the member may have moved to another page in the
    // meantime.
    if (isOnTop())
      core.navito('authente/index')
  }, VERIFY_DELAY)

  const saveTransfer = () => runExclusive(async () => {
    if (!data.value)
      return
    if (needRealname.value) {
      core.toast('请先完成实名认证后再转赠')
      verifying.restart()
      return
    }
    // The quota concerns points alone; for the other modes this is false, and an empty text means
    // that the points may be sent.
    const error = postdata.mode === 'credit1' && quotaError(data.value, postdata.amount)
    if (error) {
      core.toast(error)
      return
    }
    // The uid stands after the spread form and comes from the loaded data, so the transfer goes to
    // the member that the reply described.
    follow(await core.post<TransferReply>('credit/transfer', { ...postdata, uid: data.value.member.uid, savetransfer: 'true' }))
  })

  function follow({ message, redirect, type }: TransferReply) {
    if (type === 'success')
      unsaved.markSaved()
    // Only a successful reply with a record as its message and no redirect holds an order to pay.
    // A text, a redirect or a failure ends in the toast.
    if (type === 'success' && !redirect && isRecord(message))
      moveToCashier({ tid: message.tid, fp, tp: 'dialog' }, message.message)
    else
      core.toast(String(message ?? ''), redirect, type)
  }

  return { data, failed, load, postdata, modes, needRealname, breakdown, makesFriend, busy, saveTransfer }
}
