// Its icons are class names: @unocss-include
import { centsText } from '@/shared/money'
import { isBlocked } from './purchaseBlock'
import type { CashierData } from './pay.dto'

export type CashApp = 'wxpay' | 'alipay'

/** Paying by "third:" and its id happens on a web page of its own. */
export type WayKey = CashApp | 'balance' | 'credit1' | 'networkpoints' | 'combined' | 'friend' | `third:${string}`

/** One row of the cashier. */
interface Way {
  key: WayKey
  title: string
  note: string
  icon?: string
  image?: string
  /** what the member has too little of */
  short?: string
}

export const LUCKY_BAG = '/static/images/fudai.png'

/** In the order in which one is chosen for the member. */
const fallbacks: WayKey[] = ['balance', 'wxpay', 'alipay', 'networkpoints', 'credit1']

const money = (yuan: number, sign = '¥') => sign + centsText(yuan * 100)

const pointsName = ({ networkPointsName }: CashierData) => networkPointsName || '人气福袋'

/** Every way that the server offers, as the cashier lists them. */
export function waysOf(data: CashierData): Way[] {
  if (isBlocked(data))
    return []
  const { payments, paylog, pointsOnly, creditname, balance, credit1, networkPoints, combined, proxy, thirdPayments } = data
  const { amount, credit1LevelUp, setting: { type } } = paylog
  const name = pointsName(data)
  const takesCash = !pointsOnly && (payments.wxpay > 0 || payments.alipay > 0)
  const canCombine = type === 'upgradevip' && combined.eligible && takesCash && !proxy.is_proxy
  const canAskFriend = ['upgradevip', 'advertiser_package'].includes(type) && !proxy.is_proxy

  const ways: (Way | false)[] = [
    !pointsOnly && payments.wxpay > 0 && { key: 'wxpay', title: '微信支付', note: '微信支付，安全便捷', icon: 'i-ri-wechat-pay-fill text-[#07c160]' },
    !pointsOnly && payments.alipay > 0 && { key: 'alipay', title: '支付宝支付', note: '支付宝，知托付', icon: 'i-ri-alipay-fill text-[#1677ff]' },
    !pointsOnly && payments.balance && { key: 'balance', title: '余额支付', note: `可用余额 ${money(balance)}`, icon: 'i-ri-wallet-3-fill text-[#f37b1d]', short: balance < amount ? '余额' : undefined },
    !pointsOnly && credit1LevelUp > 0 && { key: 'credit1', title: `${creditname}支付`, note: `可用${creditname} ${credit1}`, icon: 'i-ri-coupon-3-fill text-[#e6a23c]', short: credit1 < credit1LevelUp ? creditname : undefined },
    payments.network_points && { key: 'networkpoints', title: `${name}${pointsOnly ? '转赠' : '支付'}`, note: `可用${name} ${networkPoints}`, image: LUCKY_BAG, short: networkPoints < amount ? name : undefined },
    canCombine && { key: 'combined', title: `${name} + 现金 组合支付`, note: `福袋抵扣 ${money(combined.netpoints)}，还需现金 ${money(combined.cash)}`, image: LUCKY_BAG },
    canAskFriend && { key: 'friend', title: '好友代付', note: '邀请好友帮你付款', icon: 'i-ri-user-heart-fill text-[#e54d42]' },
    ...pointsOnly ? [] : thirdPayments.filter(({ status }) => status === 1).map(({ nid, name, desc, icon }) => ({ key: `third:${nid}` as const, title: name, note: desc, image: icon })),
  ]
  return ways.filter(way => way !== false)
}

export const isCashApp = (way: Way): way is Way & { key: CashApp } => way.key === 'wxpay' || way.key === 'alipay'

export const isOffered = (ways: Way[], key?: WayKey) => ways.some(way => way.key === key)

export const fallbackOf = (ways: Way[]) => fallbacks.find(key => isOffered(ways, key))

/** What is chosen when the cashier opens; `apps` are the payment apps of the phone, in its order. */
export function firstChoice(data: CashierData, apps: string[]): WayKey | undefined {
  const ways = waysOf(data)
  if (isOffered(ways, 'balance'))
    return 'balance'
  const points = ways.find(({ key }) => key === 'networkpoints')
  if (points && (data.pointsOnly || !points.short))
    return 'networkpoints'
  const app = ways.find(({ key }) => key === apps.find(app => isOffered(ways, app as WayKey)))
  // Where nothing else is offered, there is nothing to choose.
  return app?.key ?? (ways.length === 1 ? fallbackOf(ways) : undefined)
}

/** What the order costs when it is paid that way, as texts. */
export interface Bill {
  /** on the goods themselves */
  price: string
  lines: { label: string, sum: string }[]
  due: string
}

export function billOf(data: CashierData, way?: WayKey): Bill {
  const { paylog: { amount, actual, credit1LevelUp }, pointsOnly, creditname, combined, discountamout, cashfeeRate } = data
  const name = pointsName(data)
  const price = (yuan: number) => money(yuan, '￥')
  if (pointsOnly)
    return { price: `${amount} ${name}`, lines: [{ label: `需要${name}`, sum: String(amount) }], due: `${amount} ${name}` }
  if (way === 'credit1') {
    const due = `${credit1LevelUp} ${creditname}`
    return { price: due, lines: [{ label: `需要${creditname}`, sum: String(credit1LevelUp) }], due }
  }
  if (way === 'combined') {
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
