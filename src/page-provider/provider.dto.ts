import type { ServerReply } from '@/core/reply.dto'

/** Prices are in yuan for one unit of credit. Members see and type prices for 100 units. */
export interface ProviderInfo {
  uid: number
  nickname: string
  avatar: string
  approved_at: string
  /** what a member pays */
  sell_price: number
  /** what a member gets */
  purchase_price: number
  available_points: number
  purchasing_points: number
  has_purchase_demand: boolean
  daily_limit_per_user: number
  daily_remaining: number
  daily_unlimited?: boolean
}

export interface PaymentOption {
  id: string
  name: string
  /** classes */
  icon: string
  color: string
  /** yuan; only for payment from the balance */
  balance: string
}

export interface ProviderTradeData {
  title: string
  /** left out by servers when it hasn't changed */
  providerInfo?: ProviderInfo
  ad_entry: { enabled: boolean, daily_count: number, today_watched: number, reward_adpids: string[] }
  creditname: string
  /** smallest amounts to buy and to sell; 0 uses `minTradeAmount`, and that is 100 unless given */
  buyMinTradeAmount: number
  sellMinTradeAmount: number
  minTradeAmount: number
  /** credit that the member may still give to others */
  outflow_unlimited?: boolean
  outflow_remaining?: number
  /** credit that the member may still sell, depending on what they spent at advertisers */
  adv_quota_unlimited?: boolean
  adv_quota_remaining?: number
  adv_quota_spent: number
  adv_quota_multiple: number
  adv_quota_non_adv: number
  myPoints: number
  myBalance: string
  /** when empty, only the balance can pay */
  payments: PaymentOption[]
}

/** With an order number, the purchase still has to be paid. */
export interface TradeReply extends ServerReply {
  message?: string | { tid: string }
}

export interface PurchaseDemand {
  id: number
  purchase_amount: number
  price_per_point: number
  total_price: string
  daily_limit_per_user: number
  purchased_amount: number
  remaining_amount: number
  status_text: string
  created_at: string
}

export interface ProviderManageData {
  title: string
  /** left out by servers when they haven't changed */
  statistics?: { total_sold: number, total_purchased: number, frozen_points: number }
  activeDemand: PurchaseDemand | null
  uid: number
  sell_price: number
  creditname: string
  trade_team_only_supported: boolean
  trade_team_only: boolean
  sell_multiple_supported: boolean
  /** 0 for no limit */
  platform_sell_multiple: number
  sell_multiple_min: number
  sell_multiple_max: number
  /** 0 uses the site's multiple */
  sell_multiple: number
  provider_ad_entry_supported: boolean
  provider_ad_entry: boolean
  non_adv_sell_quota: number
}

/** The settings that apply after a change. */
export interface ShopReply extends ServerReply {
  sell_multiple?: number
  non_adv_quota?: number
}

export interface ProviderOrder {
  order_no: string
  status_text: string
  status_class: string
  /** Only the other member's name is given, not the provider's. */
  seller_name: string
  buyer_name: string
  amount: number
  price: string
  total_price: string
  created_at: string
}

export interface ProviderOrders {
  title: string
  purchaseList: ProviderOrder[]
  sellList: ProviderOrder[]
}

export interface ProviderApplicationData {
  title: string
  userinfo: { realname: string }
  /** `id` is 0 if the member has never applied */
  applyinfo: { id: number, status: 'pending' | 'approved' | 'rejected' | '', reject_reason: string }
  /** credit that providers deposit with the site */
  serverPoints: number
}

export interface AllocationData {
  title: string
  creditname: string
  myPoints: number
  /** 0 for no limit */
  maxPerTx: number
  hasPayPassword: boolean
}

export interface AllocationTarget {
  uid: number
  avatar: string
  nickname: string
  mobile_masked: string
  userid: string
}

export interface LookupReply extends ServerReply {
  message?: string | AllocationTarget
}
