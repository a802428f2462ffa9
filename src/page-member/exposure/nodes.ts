import { isRecord, toInteger } from '@/core/values'
import { displayText } from '@/utils/numberText'

export const MAIN_KEY = 'MAIN'

export interface ExposurePackage {
  id: string
  name: string
  starLevel: number
  /** flow tickets */
  trafficCoupon: number
  exposureCount: number
  /** members whom the buyer follows then */
  uvFans: number
}

/** A place of the card that exposure can be bought for. */
export interface ExposureNode {
  /** "MAIN" for the main account */
  key: string
  /** names it to the server; empty for a main account without a place of its own */
  poolKey: string
  name: string
  stars: number
  frozen: boolean
  freezeReason: string
  /** what is left to do for its upgrade */
  upgradeHint: string
}

type Fields = Record<string, unknown>

const isSet = (value: unknown) => value !== undefined && value !== null
const isFilled = (value: unknown) => isSet(value) && value !== ''
const recordsIn = (value: unknown): Fields[] => (Array.isArray(value) ? value : []).map(entry => isRecord(entry) ? entry : {})
const firstOf = (fields: Fields, ...names: string[]) => names.map(name => fields[name]).find(isSet)
const firstFilled = (fields: Fields, ...names: string[]) => names.map(name => fields[name]).find(isFilled)
const numberOf = (value: unknown) => Number(value) || 0
const starsOf = (value: unknown) => Math.min(20, Math.max(0, Math.trunc(numberOf(value))))
const hintOf = (upgrade: unknown) => isRecord(upgrade) && String(upgrade.hint ?? '').trim() ? String(upgrade.hint) : ''
const poolId = (value: unknown) => toInteger(value) > 0 ? String(toInteger(value)) : ''

export const readPackages = (list: unknown): ExposurePackage[] => recordsIn(list).map((entry, index) => ({
  id: String(entry.id ?? '') || `pkg${index}`,
  name: displayText(entry.name),
  starLevel: numberOf(firstOf(entry, 'starLevel', 'target_star')),
  trafficCoupon: numberOf(firstOf(entry, 'trafficCoupon', 'traffic_coupon')),
  exposureCount: numberOf(firstOf(entry, 'exposureCount', 'expose_count')),
  uvFans: numberOf(firstOf(entry, 'uvFans', 'uv_fans')),
}))

export function readMainNode(data: Fields): ExposureNode {
  const user = isRecord(data.user) ? data.user : {}
  const own = recordsIn(data.pool_nodes).find(({ fid }) => Number(fid) === 0)
  return {
    key: MAIN_KEY,
    poolKey: poolId(firstOf(data, 'main_pool_member_id', 'mainPoolMemberId')) || poolId(own?.pool_member_id),
    name: '主账号',
    stars: starsOf(firstOf(data, 'main_purchase_star_level', 'main_star_level') ?? user.advertiserStar),
    frozen: Boolean(data.main_pool_frozen),
    freezeReason: String(data.main_pool_freeze_reason ?? ''),
    upgradeHint: hintOf(data.main_pending_upgrade),
  }
}

export const readSubNodes = (list: unknown): ExposureNode[] => recordsIn(list).map((entry, index) => {
  const key = String(firstFilled(entry, 'nodeId', 'pool_member_id', 'node_id') ?? `node${index}`)
  return {
    key,
    poolKey: key,
    name: String(firstFilled(entry, 'name', 'nodeName') ?? key),
    stars: starsOf(firstOf(entry, 'purchase_star_level', 'star_level')),
    frozen: Boolean(entry.frozen),
    freezeReason: String(entry.freeze_reason ?? ''),
    upgradeHint: hintOf(entry.pending_upgrade),
  }
})

/** The node to begin with: the one that the server names, unless it is none of the others. */
export function baseNodeKey(ids: unknown, subNodes: ExposureNode[]): string {
  const first = Array.isArray(ids) && isFilled(ids[0]) ? String(ids[0]) : MAIN_KEY
  return subNodes.length && !subNodes.some(({ key }) => key === first) ? MAIN_KEY : first
}

/** One that the server named without telling more about it has no stars. */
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
