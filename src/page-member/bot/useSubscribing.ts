/*
 * Orders a plan after a confirmation and passes the returned tid to the cashier. One entry takes
 * the plan and level from its caller, the other offers the yearly basic plan with a reason. Both
 * first ask isBlocked and show guidance instead if it returns true. Only the order itself is
 * exclusive, not the confirmation before it.
 */
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { isBotError, messagePayloadOf } from '@/utils/assistantReply'
import { moveToCashier } from '@/utils/money/cashier'

/** Buys or extends a subscription of the assistant. */
export function useSubscribing(isBlocked: () => boolean) {
  const { busy: purchasing, runExclusive } = useBusy()

  function showWebPurchaseGuidance() {
    if (!core.guardIosProductPayment())
      core.toast('iOS App 暂不支持站内商品购买，请前往网页端购买')
  }

  const order = (plan: 'monthly' | 'yearly', plan_level: 'basic' | 'pro') => runExclusive(async () => {
    const platform = core.isIosAppProductPaymentDisabled() ? 'app-ios' : ''
    const reply = await core.post<ServerReply | null>('member.bot.purchase', { plan, plan_level, platform })
    const { tid } = messagePayloadOf<{ tid: string }>(reply)
    // An answer without a tid is reported like an error, since the cashier would have nothing to
    // open.
    if (isBotError(reply) || !tid)
      core.report(reply, true)
    else
      moveToCashier({ tid }, '正在跳转支付...')
  })

  async function doPurchase(plan: 'monthly' | 'yearly', level: 'basic' | 'pro' = 'basic') {
    if (isBlocked())
      return showWebPurchaseGuidance()
    // yearly with pro gives 年度（专业版）, monthly with basic just 月度.
    const label = `${plan === 'yearly' ? '年度' : '月度'}${level === 'pro' ? '（专业版）' : ''}`
    if (await core.confirm(`确认订阅 Orvane AI ${label} 套餐？`, '确认订阅'))
      await order(plan, level)
  }

  async function promptSubscribe(reason = '开通 Orvane AI 后即可使用') {
    if (isBlocked())
      return showWebPurchaseGuidance()
    if (await core.confirm(`${reason}，是否立即订阅年度套餐？`, '开通 Orvane AI'))
      await order('yearly', 'basic')
  }

  return { purchasing, showWebPurchaseGuidance, doPurchase, promptSubscribe }
}
