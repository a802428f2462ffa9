/*
 * Runs the exchange form: which goods, how many, and what they cost at the current rate. Rules and
 * points come in as functions, so each check uses their present values. A submit checks the
 * points, asks for confirmation, posts, and then has the points loaded again through `done`.
 */
import { computed, reactive, ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import { sameAsNow } from '@/utils/sameAsNow'
import type { PointsRules } from './points.dto'
import { successOf } from './pointsReply'

export const goods = {
  credit1: { name: '流量券', unit: '张', icon: 'i-ri-coupon-3-line' },
  credit2: { name: '余额', unit: '元', icon: 'i-ri-wallet-3-line' },
} as const

export type Goods = keyof typeof goods

interface ExchangeOptions {
  gid: () => number
  rules: () => PointsRules | undefined
  /** the member's points */
  points: () => number
  /** loads the points again */
  done: () => unknown
}

/** Exchanges points for flow tickets or money, which the founder of the group provides. */
export function useExchange({ gid, rules, points, done }: ExchangeOptions) {
  const isOpen = ref(false)
  const form = reactive<{ type: Goods, num: number }>({ type: 'credit1', num: 1 })
  // 0 while the rules aren't loaded, which `open` treats like goods that are not available.
  const rate = computed(() => rules()?.[`exchange_rate_${form.type}`] ?? 0)
  // At a rate of 100, a `num` of 3 costs 300 points.
  const cost = computed(() => form.num * rate.value)
  const { busy, runExclusive } = useBusy()
  const post = idempotentPost(done)

  function open(type: Goods) {
    // The type must be set before the check below, because `rate` depends on it.
    Object.assign(form, { type, num: 1 })
    if (rate.value)
      isOpen.value = true
    else
      core.toast('该项兑换未开启')
  }

  const submit = () => runExclusive(async () => {
    // Taken before the confirmation, so that what is posted is what the member confirmed, even if
    // the form changes meanwhile.
    const { type, num } = form
    const isUntouched = sameAsNow(() => [form.type, form.num])
    if (points() < cost.value) {
      core.toast('积分不足')
      return
    }
    if (!await core.confirm(`确定消耗 ${cost.value} 积分兑换 ${num} ${goods[type].name}吗？`, '确认兑换'))
      return
    if (!successOf(await post<ServerReply>('group/pointsexchange', { cid: gid(), type, num })))
      return
    core.toast('兑换成功')
    // A form that was changed while the request was running stays open.
    if (isUntouched())
      isOpen.value = false
    await done()
  })

  return { isOpen, form, rate, cost, busy, open, submit }
}
