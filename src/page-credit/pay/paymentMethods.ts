// The icons are class names: @unocss-include
import { centsText } from '@/shared/money'
import { luckyBagName, pointsName } from '@/utils/money/accountNames'
import type { CashierData } from './pay.dto'
import { isBlocked } from './purchaseBlock'

/**
 * These keys are also field names of `payments`, so a `CashApp` can index it to learn how the app
 * is opened.
 */
export type CashApp = 'wxpay' | 'alipay'

/** "third:" and an id stand for a method that opens a web page. */
export type PaymentMethodKey = CashApp | 'balance' | 'credit1' | 'networkpoints' | 'combined' | 'friend' | `third:${string}`

/** A payment method in the cashier's list. */
interface PaymentMethod {
  key: PaymentMethodKey
  title: string
  note: string
  icon?: string
  image?: string
  /** the account whose balance is too low */
  short?: string
}

export const LUCKY_BAG = '/static/images/fudai.png'

/** The order in which a method is preselected. */
const fallbacks: PaymentMethodKey[] = ['balance', 'wxpay', 'alipay', 'networkpoints', 'credit1']

/**
 * `centsText` takes cents, so 10 yuan is passed as 1000. The bill passes its own full-width sign.
 */
const money = (yuan: number, sign = '¥') => sign + centsText(yuan * 100)

/** The available payment methods, in the order of the cashier's list. */
export function methodsOf(data: CashierData): PaymentMethod[] {
  // An empty list is enough to block everything that builds on it: no method is offered,
  // preselected or found as a fallback.
  if (isBlocked(data))
    return []
  const { payments, paylog, pointsOnly, balance, credit1, networkPoints, combined, proxy, thirdPayments } = data
  const { amount, credit1LevelUp, setting: { type } } = paylog
  const creditname = pointsName(data.creditname)
  const name = luckyBagName(data.networkPointsName)
  // 1 and 2 both count, since they differ only in how the app is opened. The combined payment
  // below depends on this because part of it is paid in cash.
  const takesCash = !pointsOnly && (payments.wxpay > 0 || payments.alipay > 0)
  const canCombine = type === 'upgradevip' && combined.eligible && takesCash && !proxy.is_proxy
  // Somebody who is already paying for another member can't pass the request on.
  const canAskFriend = ['upgradevip', 'advertiser_package'].includes(type) && !proxy.is_proxy

  // The array order is the order on the screen. An entry whose condition fails becomes `false`.
  // `short` compares each account with the price in its own unit: a balance of 5 against an amount
  // of 10 is short, 10 against 10 is not, and `credit1` is measured against `credit1LevelUp`
  // instead of `amount`.
  const methods: (PaymentMethod | false)[] = [
    !pointsOnly && payments.wxpay > 0 && { key: 'wxpay', title: '微信支付', note: '微信支付，安全便捷', icon: 'i-ri-wechat-pay-fill text-[#07c160]' },
    !pointsOnly && payments.alipay > 0 && { key: 'alipay', title: '支付宝支付', note: '支付宝，知托付', icon: 'i-ri-alipay-fill text-[#1677ff]' },
    !pointsOnly && payments.balance && { key: 'balance', title: '余额支付', note: `可用余额 ${money(balance)}`, icon: 'i-ri-wallet-3-fill text-[#f37b1d]', short: balance < amount ? '余额' : undefined },
    !pointsOnly && credit1LevelUp > 0 && { key: 'credit1', title: `${creditname}支付`, note: `可用${creditname} ${credit1}`, icon: 'i-ri-coupon-3-fill text-[#e6a23c]', short: credit1 < credit1LevelUp ? creditname : undefined },
    payments.network_points && { key: 'networkpoints', title: `${name}${pointsOnly ? '转赠' : '支付'}`, note: `可用${name} ${networkPoints}`, image: LUCKY_BAG, short: networkPoints < amount ? name : undefined },
    canCombine && { key: 'combined', title: `${name} + 现金 组合支付`, note: `福袋抵扣 ${money(combined.netpoints)}，还需现金 ${money(combined.cash)}`, image: LUCKY_BAG },
    canAskFriend && { key: 'friend', title: '好友代付', note: '邀请好友帮你付款', icon: 'i-ri-user-heart-fill text-[#e54d42]' },
    ...pointsOnly ? [] : thirdPayments.filter(({ status }) => status === 1).map(({ nid, name, desc, icon }) => ({ key: `third:${nid}` as const, title: name, note: desc, image: icon })),
  ]
  // Removes `false` and nothing else, so conditions above have to be real booleans: a bare
  // `payments.wxpay &&` would leave a 0 in the list.
  return methods.filter(method => method !== false)
}

/**
 * As a type guard it lets the caller pass `key` on as a `CashApp` without a cast.
 */
export const isCashApp = (method: PaymentMethod): method is PaymentMethod & { key: CashApp } => method.key === 'wxpay' || method.key === 'alipay'

/**
 * Without a key the answer is false, because every method has one.
 */
export const isOffered = (methods: PaymentMethod[], key?: PaymentMethodKey) => methods.some(method => method.key === key)

/**
 * Ignores `short`, so the result may be an account that is too low. The combined payment, a friend
 * and web pages aren't in `fallbacks` and are therefore never returned.
 */
export const fallbackMethod = (methods: PaymentMethod[]) => fallbacks.find(key => isOffered(methods, key))

/** The method that is chosen when the cashier opens. `apps` are the payment apps of the phone, in its order. */
export function defaultMethod(data: CashierData, apps: string[]): PaymentMethodKey | undefined {
  const methods = methodsOf(data)
  // The balance wins even when it is too low; its `short` text then explains the refusal when the
  // member tries to pay.
  if (isOffered(methods, 'balance'))
    return 'balance'
  const points = methods.find(({ key }) => key === 'networkpoints')
  // A gift can't switch to cash, so its points are chosen even when they are short.
  if (points && (data.pointsOnly || !points.short))
    return 'networkpoints'
  // The phone's order decides, not the list's: with the apps qq, alipay and wxpay, qq isn't
  // offered and alipay is taken. If no app matches, the inner search gives undefined, which equals
  // no key.
  const app = methods.find(({ key }) => key === apps.find(app => isOffered(methods, app as PaymentMethodKey)))
  // A single method is chosen even without its app.
  return app?.key ?? (methods.length === 1 ? fallbackMethod(methods) : undefined)
}

/** The price of the order with the chosen payment method, as texts. */
export interface Bill {
  /** the price beside the product */
  price: string
  lines: { label: string, sum: string }[]
  due: string
}

/**
 * `pointsOnly` has to be tested first, because `amount` then counts points and must not be printed
 * as yuan. Without a chosen method the ordinary bill at the end applies.
 */
export function billOf(data: CashierData, method?: PaymentMethodKey): Bill {
  const { paylog: { amount, actual, credit1LevelUp }, pointsOnly, combined, discountamout, cashfeeRate } = data
  const creditname = pointsName(data.creditname)
  const name = luckyBagName(data.networkPointsName)
  const price = (yuan: number) => money(yuan, '￥')
  if (pointsOnly)
    return { price: `${amount} ${name}`, lines: [{ label: `需要${name}`, sum: String(amount) }], due: `${amount} ${name}` }
  // This price has its own field in points, so neither `amount` nor the discount appears.
  if (method === 'credit1') {
    const due = `${credit1LevelUp} ${creditname}`
    return { price: due, lines: [{ label: `需要${creditname}`, sum: String(credit1LevelUp) }], due }
  }
  // Only the cash part is due. With an original price of 10 and 5 covered by points, the lines
  // read 10, -5 and 5, all taken from the order rather than calculated here.
  if (method === 'combined') {
    return {
      price: price(actual),
      lines: [
        { label: '商品金额', sum: price(combined.orig_amount) },
        { label: `${name}抵扣`, sum: `-${price(combined.netpoints)}` },
        { label: '还需支付', sum: price(combined.cash) },
      ],
      due: price(combined.cash),
    }
  }
  // The fee rate only changes the label; nothing is added to `amount` here.
  return {
    price: price(actual),
    lines: [
      { label: '商品金额', sum: price(actual) },
      { label: '优惠金额', sum: `-${price(discountamout)}` },
      { label: cashfeeRate > 0 ? `还需支付(手续费: ${cashfeeRate}%)` : '还需支付', sum: price(amount) },
    ],
    due: price(amount),
  }
}
