/** A package as "advertiser/packageList" sends it. */
export interface PackageEntry {
  id: string
  name: string
  /** new contacts that it brings */
  fans_num: number
  exposure: number
  /** yuan */
  price: number
  /** the lowest group of members that may buy it, 0 for any */
  minimum_purchase_level: number
  minimum_purchase_level_text: string
}

/** An advert slot of the member. */
export interface PoolNode {
  id: number
  label: string
  /** the package that is active in this slot */
  package_name: string
  /** 1: selected when the page opens */
  second: number
}

/** Automatic placement: an advert is placed whenever the member has collected enough flow tickets. */
export interface AutoPlaceStatus {
  enabled: boolean
  /** flow tickets for one placement */
  threshold: number
  /** 0 for no limit */
  max_times: number
  used_times: number
  balance: number
  progress_current: number
  progress_target: number
  package_name: string
  recent_logs: { cost: number, created_at_text: string }[]
}

export interface PackageList {
  user: { nickname: string, avatar: string, avatarUrl?: string, groupid: number, groupname: string }
  pool_nodes: PoolNode[]
  packages: PackageEntry[]
  purchased_package_count: number
  today_team_count: number
  today_team_commission: number
  total_team_commission: number
  cumulative_exposure: number
  total_dividend_claimed: number
  /** an order whose new contacts haven't been allocated yet, 0 for none */
  pending_friend_order_id: number
  advertiser_agreement_title: string
  advertiser_agreement_url: string
  auto_place: AutoPlaceStatus
  /** absent when the server doesn't say */
  auto_place_signed?: boolean
}

/** The targeting of an order, as "advertiser/createOrder" expects it. */
export interface OrderFilters {
  crowd_category_id: number
  /** "20-40" */
  birthyear: string
  /** 0 any, 1 male, 2 female */
  gender: number
  resideprovince: string
  residecity: string
  residedist: string
  friend_label_id: number
}

export interface PurchasedPackage {
  id?: number
  summary: string
  datetime: string
  status_text: string
  actual_fans_num: number
  fans_num: number
  amount: string
}

export interface PurchasedPage {
  title: string
  logs: PurchasedPackage[]
}

export interface DividendRecord {
  id?: number
  settle_date: string
  group_key: string
  /** 1 claimed, 2 expired, otherwise pending */
  status: number
  status_text: string
  claimed_at_text: string
  amount: string
}

export interface DividendPage {
  list: DividendRecord[]
  pagesize: number
  total_claimed: number
  total_pending: number
}

export interface ExposureOrder {
  id?: number
  buyer_nickname: string
  package_name: string
  chain_type: string
  chain_type_text: string
  /** 1 for the buyer's first placement, 2 for the second, and so on */
  level: number
  base_amount: string
  /** the account that it is paid into */
  settle: string
  settle_text: string
  datetime: string
  commission_amount: string
}

export interface ExposureOrderPage {
  list: ExposureOrder[]
  pagesize: number
  today_commission: number
  total_commission: number
}

/** A member's task to add an advertiser in WeChat. */
export interface AddRewardOrder {
  id: number
  advertiser_uid: number
  advertiser_name: string
  advertiser_avatar: string
  user_uid: number
  nickname: string
  avatar: string
  /** "vip" for members of a paid group */
  tier: string
  /** 0 claimed, 1 in review, 2 rewarded, 3 rejected: the member may upload again */
  status: number
  status_label: string
  screenshot: string
  screenshot2: string
  reward: number
  reward_text: string
  reject_reason: string
  /** "auto" when it was approved because nobody reviewed it in time */
  audit_type: string
  created_at: string
  submitted_at: string
  audited_at: string
}

export interface TaskPage {
  list: AddRewardOrder[]
  pagesize: number
  screenshot_required: number
  stats: { claimed: number, uploaded: number, completed: number, reward_total_text: string }
}

export interface ReviewPage {
  list: AddRewardOrder[]
  pagesize: number
  summary: { total_leads: number, used_leads: number, remaining: number, pending: number }
}
