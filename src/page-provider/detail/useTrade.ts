/*
 * Runs the page on which a member trades credit with one provider. `read` fetches the trade, and
 * `load` adds what must follow each fetch. A purchase or sale takes a snapshot of what is shown,
 * checks it, asks for confirmation and sends exactly those values; success clears the amount and
 * reloads, refusal reports and reloads. Purchases and sales share one `busy` lock, so they can't
 * overlap. Watching adverts is separate and updates the same trade.
 */
import { computed, ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad, onShow } from '@/platform/pages'
import { isRecord } from '@/shared/values'
import { moveToCashier } from '@/utils/money/cashier'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import { useRewardAd } from '@/utils/rewardAd/useRewardAd'
import { decimals } from '@/utils/texts/numberText'
import { totalOf } from '../prices'
import type { PaymentOption, ProviderInfo, ProviderTradeData, TradeReply } from '../provider.dto'
import { creditName, purchaseInputError, purchaseLimitError, saleError, type Trade } from './limits'

/**
 * Whole rewards appear without decimals, others are formatted with two.
 */
const rewardText = (reward = 0) => Number.isInteger(reward) ? String(reward) : decimals(reward, 2)

/**
 * Fills in when no reply has named a provider yet, so that the page and the limits have numbers to
 * read. It has no demand, so nothing can be sold to it.
 */
const unknownProvider: ProviderInfo = {
  uid: 0,
  nickname: '',
  avatar: '',
  approved_at: '',
  sell_price: 0,
  purchase_price: 0,
  available_points: 0,
  purchasing_points: 0,
  has_purchase_demand: false,
  daily_limit_per_user: 0,
  daily_remaining: 0,
}

const onlyBalance: PaymentOption = { id: 'balance', name: '余额支付', icon: '', color: '', balance: '' }

/** Buys credit from a provider, sells credit to them, and earns credit by watching adverts. */
export function useTrade() {
  const uid = ref('')
  const { data: trade, failed, load: read } = usePageData(async (): Promise<Trade | ServerReply> => {
    const reply = await core.get<ProviderTradeData | ServerReply>('provider/detail', { uid: uid.value })
    if (core.isServerReply(reply))
      return reply
    // Defaults first, then the trade already loaded: a reply without provider or payments keeps
    // the earlier ones.
    const { providerInfo, payments } = { providerInfo: unknownProvider, payments: [], ...trade.value }
    return { ...reply, providerInfo: reply.providerInfo ?? providerInfo, payments: reply.payments.length ? reply.payments : payments }
  })
  const type = ref<'buy' | 'sell'>('buy')
  const amounts = ref({ buy: '', sell: '' })
  const payment = ref<string>()
  const { busy, runExclusive } = useBusy()
  const { playing, playRewardAd, prepare } = useRewardAd('provider')
  const post = idempotentPost(read)

  const credit = computed(() => trade.value ? creditName(trade.value) : '积分')
  const payments = computed(() => trade.value?.payments.length ? trade.value.payments : [onlyBalance])
  // Found by id in the current list. If the chosen way disappears, the first one takes over, but
  // `payment` keeps its id, so the choice returns once the way is listed again.
  const chosen = computed(() => payments.value.find(({ id }) => id === payment.value) ?? payments.value[0])

  async function load() {
    const arrived = await read()
    if (!arrived)
      return
    // Selling needs a demand, so a reload that finds none switches back to buying.
    if (!arrived.providerInfo.has_purchase_demand)
      type.value = 'buy'
    // Not awaited, so the page doesn't wait for adverts; without the catch a failure would be an
    // unhandled rejection.
    prepare(arrived.ad_entry.reward_adpids).catch(() => {})
  }

  // Keeps `onShow` from loading the trade while a payment is being checked, as the load after the
  // check brings the result.
  let isChecking = false

  onLoad(async (query) => {
    uid.value = query.uid ?? ''
    if (!uid.value)
      return core.toast('缺少用户ID参数', 'back')
    // With no payment to check, the loading is left to `onShow`.
    if (!query.tid)
      return
    // Set before the first await, so that an `onShow` during the request sees it.
    isChecking = true
    try {
      const reply = await core.post<ServerReply>('provider/checkpay', { tid: query.tid })
      if (core.isSuccess(reply))
        core.toast('购买成功！', undefined, 'success')
      else
        core.report(reply)
    }
    finally {
      isChecking = false
      // In `finally`, so the trade is loaded even if the check throws.
      await load()
    }
  })
  onShow(() => {
    if (uid.value && !isChecking)
      void load()
  })

  /** Sends what the member confirmed, also the price, so that the server can refuse if it has changed. */
  async function send(kind: 'buy' | 'sell', confirmed: { amount: string, price: number, payment?: string }): Promise<TradeReply | undefined> {
    // The computed key names the action: a purchase sends `buy: 'true'`, a sale `sell: 'true'`.
    const reply = await post<TradeReply>('provider/detail', { [kind]: 'true', uid: uid.value, ...confirmed })
    if (core.isSuccess(reply))
      return reply
    core.report(reply)
    // Brings the current price and limits after a refusal. The function then returns undefined,
    // which tells the callers to stop.
    void load()
  }

  async function done(kind: 'buy' | 'sell', text: string) {
    core.toast(text, undefined, 'success')
    amounts.value[kind] = ''
    await load()
  }

  const buy = () => runExclusive(async () => {
    // A reload may replace the trade while the question is open. Trade, amount, price and payment
    // are therefore read once, before it, and not again afterwards.
    const shown = trade.value!
    const amount = amounts.value.buy
    const { sell_price } = shown.providerInfo
    const way = chosen.value
    const inputError = purchaseInputError(shown, amount, way)
    if (inputError)
      return core.toast(inputError)
    const lines = [`确认购买 ${amount} ${credit.value} 吗？`, `单价：¥${sell_price}`, `应付金额：¥${totalOf(amount, sell_price)}`, `支付方式：${way?.name}`]
    if (!await core.confirm(lines.join('\n'), '确认购买'))
      return
    const limitError = purchaseLimitError(shown, amount)
    if (limitError)
      return core.toast(limitError)
    const reply = await send('buy', { amount, price: sell_price, payment: way?.id })
    if (!reply)
      return
    // A `tid` in the message means that the payment continues at the cashier, so no success is
    // announced yet.
    if (isRecord(reply.message) && reply.message.tid)
      return moveToCashier({ tid: reply.message.tid })
    await done('buy', '购买成功')
  })

  const sell = () => runExclusive(async () => {
    const shown = trade.value!
    const amount = amounts.value.sell
    const { purchase_price } = shown.providerInfo
    // Unlike a purchase, a sale has all its limits checked before the question.
    const error = saleError(shown, amount)
    if (error)
      return core.toast(error)
    // `Number` drops trailing zeros, so a total of "5.00" reads as 5.
    const lines = [`确认卖出 ${amount} ${credit.value} 给服务商吗？`, `单价：¥${purchase_price}`, `共获得：¥${Number(totalOf(amount, purchase_price))}`]
    if (await core.confirm(lines.join('\n'), '确认卖出') && await send('sell', { amount, price: purchase_price }))
      await done('sell', '卖出成功')
  })

  // Plays an advert and announces the reward. The opening checks spare the member an advert that
  // can't count: one is already playing, the provider offers none, or today's number is reached. A
  // `daily_count` of 0 sets no limit.
  async function watchAdvert() {
    if (playing.value)
      return
    const { enabled, daily_count, today_watched, reward_adpids } = trade.value!.ad_entry
    if (!enabled)
      return core.toast('该服务商未开启广告入口')
    if (daily_count > 0 && today_watched >= daily_count)
      return core.toast('今日观看广告次数已达上限，明天再来吧')
    const result = await playRewardAd(reward_adpids)
    // Without a result there is nothing to settle, so it ends without a message.
    if (!result)
      return
    if (!result.granted)
      return core.toast(result.message || '结算失败，请稍后重试')
    const { reward, today_watched: watched } = result.payload
    // The new count is entered at once, so the daily limit holds even if the reload below fails.
    // The trade is looked up again because it may have changed during the advert.
    if (watched !== undefined && trade.value)
      trade.value = { ...trade.value, ad_entry: { ...trade.value.ad_entry, today_watched: watched } }
    core.toast(`观看完成 +${rewardText(reward)}${credit.value}`)
    await load()
  }

  return { trade, failed, load, type, amounts, payment, payments, chosen, credit, busy, playing, buy, sell, watchAdvert }
}
