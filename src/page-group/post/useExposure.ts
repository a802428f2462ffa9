/*
 * Keeps the promotion state of a group and sends the purchases that change it. The watch copies
 * each settings reply into local refs; later purchases patch those refs from their own replies, so
 * the page shows the result at once. Paid actions go through `canPay` and a confirmation before
 * `runExclusive` sends them. The switch in `postdata.isExpose` is shared with the settings form
 * and is also changed here.
 */
import { ref, watch } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { GroupSettings, GroupSettingsReply } from '@/core/groups/groups.dto'
import type { ServerReply } from '@/core/reply.dto'
import { siteDate } from '@/shared/siteTime'
import { idempotentPost } from '@/utils/requests/idempotentPost'

/** The reply to a purchase, with the new state. */
interface BoughtExposure extends ServerReply {
  isExpose?: number
  expose_time?: string
  refresh_time?: string
  top_time?: number
}

/** Promotes the group in the public directory: list it, move it up, or pin it to the top. Each costs flow tickets. */
export function useExposure(gid: () => number, data: () => GroupSettingsReply | undefined, postdata: GroupSettings, reload: () => void) {
  const exposureData = ref({ expose_time: '', refresh_time: '', top_time: 0 })
  const freeRefreshes = ref(0)
  const isVip = ref(false)
  const { busy, runExclusive } = useBusy()
  /** exposure has been paid for already, so it can be switched on for free */
  const isPaid = ref(false)

  // There may be no reply yet, and the refs then keep their defaults. Every later reply overwrites
  // them all, including values patched in by a purchase.
  watch(data, (reply) => {
    if (!reply)
      return
    const { expose_time = '', refresh_time = '', top_time = 0 } = reply.group
    exposureData.value = { expose_time, refresh_time, top_time }
    freeRefreshes.value = reply.refresh_limit ?? 0
    isPaid.value = reply.buy_expose ?? false
    // Free refreshes left count as proof of VIP even without the flag. Because this is computed
    // only here, using up the last free refresh doesn't end VIP, and `refreshQuestion` can say
    // that they are used up.
    isVip.value = freeRefreshes.value > 0 || (reply.userInfo?.is_vip ?? false)
  }, { immediate: true })

  const post = idempotentPost(reload)
  const buy = (route: string, fields: object = {}) => post<BoughtExposure>(route, { gid: gid(), ...fields, paysubmit: true }, { mask: true })

  const updateExposureStatus = (status: 0 | 1) => runExclusive(async () => {
    // The switch moves before the server answers, so the old value is kept to put it back.
    const before = postdata.isExpose
    postdata.isExpose = status
    let reply: BoughtExposure | undefined
    try {
      reply = await core.post<BoughtExposure>('group/setexpose', { gid: gid(), status }, { mask: true })
    }
    finally {
      // Runs even if the request throws. On success the server's value wins over the requested
      // one; otherwise the switch returns to its old position.
      postdata.isExpose = core.isSuccess(reply) ? reply.isExpose ?? status : before
    }
    if (core.isSuccess(reply))
      core.toast(status ? '群曝光已开启' : '群曝光已关闭')
    else
      core.report(reply)
  })

  /** Whether the member may pay and has enough flow tickets. Otherwise offers to buy more. */
  async function canPay(cost: number): Promise<boolean> {
    // A cost of 0 skips the guard, since nothing is paid.
    if (cost > 0 && core.guardIosProductPayment())
      return false
    // Missing credit counts as 0, so only a free action passes before the data has loaded.
    if (cost <= (data()?.credit1 ?? 0))
      return true
    if (await core.confirm('当前流量券不足，是否前往充值？', '流量券充值'))
      core.navito('credit/recharge', { title: '资金管理' })
    // False even if the member goes to recharge: the purchase has to be started again afterwards.
    return false
  }

  /** True once the payment has been sent; doesn't wait for its result. */
  async function submitBuyExposure(units: number): Promise<boolean> {
    // With a price of 10, 3 units cost 30 tickets and are offered as 300 exposures.
    const cost = units * (data()?.exposecredit1 ?? 0)
    if (!await canPay(cost) || !await core.confirm(`确定消耗 ${cost} 流量券购买 ${100 * units} 次曝光吗？`, '确认支付'))
      return false
    void runExclusive(async () => {
      const reply = await buy('group/expose', { units })
      if (core.isSuccess(reply)) {
        postdata.isExpose = 1
        isPaid.value = true
        exposureData.value = { ...exposureData.value, expose_time: reply.expose_time ?? '' }
      }
      // Shown for success and failure alike; the reply's type tells them apart.
      core.toast(String(reply.message ?? ''), undefined, reply.type)
    })
    return true
  }

  /** True once the group is pinned. */
  async function submitBuyTop(units: number): Promise<boolean> {
    const cost = units * (data()?.topcredit1 ?? 0)
    if (!await canPay(cost) || !await core.confirm(`确定消耗 ${cost} 流量券将群组置顶 ${units} 天吗？`, '确认置顶'))
      return false
    // Set only by a successful reply, so a refusal returns false to the caller.
    let isPinned = false
    await runExclusive(async () => {
      const reply = await buy('group/top', { units })
      isPinned = core.isSuccess(reply)
      if (!isPinned) {
        core.report(reply)
        return
      }
      exposureData.value = { ...exposureData.value, top_time: reply.top_time ?? 0 }
      core.toast('置顶成功')
    })
    return isPinned
  }

  function refreshQuestion(cost: number, isFree: boolean) {
    if (isFree)
      return `尊贵的VIP，您今日还有 ${freeRefreshes.value} 次免费刷新机会，确定使用吗？`
    return isVip.value ? `今日免费刷新次数已用完，继续刷新将消耗 ${cost} 流量券，确定吗？` : `刷新将消耗 ${cost} 流量券，确定继续吗？`
  }

  async function doRefreshGroup() {
    // Decided once, before the dialog, so that the question asked and the count lowered afterwards
    // agree even if the data reloads in between.
    const isFree = isVip.value && freeRefreshes.value > 0
    const cost = data()?.refreshcredit1 ?? 0
    // A free refresh needs no tickets, so it skips `canPay` but still asks for confirmation.
    if ((!isFree && !await canPay(cost)) || !await core.confirm(refreshQuestion(cost, isFree), '刷新群组'))
      return
    await runExclusive(async () => {
      const reply = await buy('group/refresh')
      if (!core.isSuccess(reply)) {
        core.report(reply)
        return
      }
      core.toast('刷新成功')
      // Lowered here without waiting for a reload. The limit at 0 matters if a reload has already
      // brought the count down.
      if (isFree)
        freeRefreshes.value = Math.max(0, freeRefreshes.value - 1)
      exposureData.value = { ...exposureData.value, refresh_time: reply.refresh_time ?? '' }
    })
  }

  return { exposureData, isPaid, isVip, freeRefreshes, busy, updateExposureStatus, submitBuyExposure, submitBuyTop, doRefreshGroup }
}

/** Formats seconds as "2026-1-5 9:3", without leading zeros; empty for 0. */
export function pinEndText(seconds: number): string {
  // Date works in milliseconds, hence the factor 1000, and its months start at 0, so January needs
  // the added 1.
  const time = siteDate(seconds * 1000)
  return seconds ? `${time.getFullYear()}-${time.getMonth() + 1}-${time.getDate()} ${time.getHours()}:${time.getMinutes()}` : ''
}
