/** Payload of "rewardad/exposurePage". Servers use different names for some fields. */
export interface ExposurePageData {
  user: { nickname: string, avatar: string, avatarUrl?: string, trafficTotal?: number, advertiserStar?: number }
  main_purchase_star_level?: number
  main_star_level?: number
  main_pool_member_id?: number
  mainPoolMemberId?: number
  /** the main account is the one with the `fid` 0 */
  pool_nodes?: { fid?: number, pool_member_id: number }[]
  main_pool_frozen: boolean
  main_pool_freeze_reason: string
  main_pending_upgrade?: PendingUpgrade
  subNodes: ExposureNodeEntry[]
  dividendBaseNodeIds: string[]
  packages: ExposurePackageEntry[]
}

export interface ExposureNodeEntry {
  nodeId?: string
  pool_member_id?: string
  node_id?: string
  name?: string
  nodeName?: string
  purchase_star_level?: number
  star_level?: number
  frozen: boolean
  freeze_reason: string
  pending_upgrade?: PendingUpgrade
}

export interface ExposurePackageEntry {
  id: string
  name: string
  starLevel?: number
  target_star?: number
  trafficCoupon?: number
  traffic_coupon?: number
  exposureCount?: number
  expose_count?: number
  uvFans?: number
  uv_fans?: number
}

/** What a node still needs for its upgrade. */
export interface PendingUpgrade {
  hint: string
}
