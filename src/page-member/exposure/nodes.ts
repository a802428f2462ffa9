import { displayText } from '@/utils/texts/numberText'
import type { ExposureNodeEntry, ExposurePackageEntry, ExposurePageData, PendingUpgrade } from './exposure.dto'

export const MAIN_KEY = 'MAIN'

export interface ExposurePackage {
  id: string
  name: string
  starLevel: number
  /** flow tickets */
  trafficCoupon: number
  exposureCount: number
  /** number of members whom the buyer will follow */
  uvFans: number
}

/** A placement of the member's card for which exposure can be bought. */
export interface ExposureNode {
  /** "MAIN" for the main account */
  key: string
  /** id sent to the server; empty for a main account without a placement */
  poolKey: string
  name: string
  stars: number
  frozen: boolean
  freezeReason: string
  /** what the node still needs for its upgrade */
  upgradeHint: string
}

const starsOf = (stars = 0) => Math.min(20, Math.max(0, Math.trunc(stars)))
const hintOf = (upgrade?: PendingUpgrade) => upgrade?.hint.trim() ? upgrade.hint : ''
const poolId = (id = 0) => id > 0 ? String(id) : ''

export const readExposurePackages = (entries: ExposurePackageEntry[] = []): ExposurePackage[] => entries.map((entry, index) => ({
  id: entry.id || `pkg${index}`,
  name: displayText(entry.name),
  starLevel: entry.starLevel ?? entry.target_star ?? 0,
  trafficCoupon: entry.trafficCoupon ?? entry.traffic_coupon ?? 0,
  exposureCount: entry.exposureCount ?? entry.expose_count ?? 0,
  uvFans: entry.uvFans ?? entry.uv_fans ?? 0,
}))

export function readMainNode(data: Partial<ExposurePageData> = {}): ExposureNode {
  const own = data.pool_nodes?.find(({ fid }) => fid === 0)
  return {
    key: MAIN_KEY,
    poolKey: poolId(data.main_pool_member_id ?? data.mainPoolMemberId) || poolId(own?.pool_member_id),
    name: '主账号',
    stars: starsOf(data.main_purchase_star_level ?? data.main_star_level ?? data.user?.advertiserStar),
    frozen: data.main_pool_frozen ?? false,
    freezeReason: data.main_pool_freeze_reason ?? '',
    upgradeHint: hintOf(data.main_pending_upgrade),
  }
}

export const readSubNodes = (entries: ExposureNodeEntry[] = []): ExposureNode[] => entries.map((entry, index) => {
  // Some servers send the names that they don't use as empty texts.
  const key = entry.nodeId || entry.pool_member_id || entry.node_id || `node${index}`
  return {
    key,
    poolKey: key,
    name: entry.name || entry.nodeName || key,
    stars: starsOf(entry.purchase_star_level ?? entry.star_level),
    frozen: entry.frozen,
    freezeReason: entry.freeze_reason,
    upgradeHint: hintOf(entry.pending_upgrade),
  }
})

/** The key of the node that is selected at first: the server's, or the main account if the list lacks it. */
export function baseNodeKey([given]: string[], subNodes: ExposureNode[]): string {
  const first = given || MAIN_KEY
  return subNodes.length && !subNodes.some(({ key }) => key === first) ? MAIN_KEY : first
}

/** Finds a node. One that is missing in the list gets no stars and no name. */
export const findNode = (nodes: ExposureNode[], key: string): ExposureNode =>
  nodes.find(node => node.key === key) ?? { key, poolKey: key, name: '', stars: 0, frozen: false, freezeReason: '', upgradeHint: '' }

export const labelOf = ({ name, frozen }: ExposureNode) => name ? `${name} · ${frozen ? '冻结' : '正常'}` : '子账号'

/** Why a package can't be bought for a node with so many stars; empty when it can. */
export function packageDisableHint(chosen: ExposurePackage | undefined, stars: number): string {
  if (!chosen)
    return '未找到所选套餐'
  return chosen.starLevel > 0 && stars > chosen.starLevel ? '不可购买低于当前星级的套餐' : ''
}

export const firstSelectable = (packages: ExposurePackage[], stars: number) => packages.find(one => !packageDisableHint(one, stars))?.id ?? ''
