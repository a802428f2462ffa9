/** A record of the server; installations name some fields in two ways. */
export interface ExposurePageData {
  user: { nickname: string, avatar: string, trafficTotal: number }
  main_purchase_star_level: number
  main_pool_member_id: number
  main_pool_frozen: boolean
  main_pool_freeze_reason: string
  main_pending_upgrade: PendingUpgrade | null
  subNodes: {
    nodeId: string
    name: string
    star_level: number
    frozen: boolean
    freeze_reason: string
    pending_upgrade: PendingUpgrade | null
  }[]
  dividendBaseNodeIds: string[]
  packages: { id: number, name: string, starLevel: number, trafficCoupon: number, exposureCount: number, uvFans: number }[]
}

/** What is left to do before a node rises. */
export interface PendingUpgrade {
  hint: string
}
