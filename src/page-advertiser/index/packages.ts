import { displayText, formatLocaleInt } from '@/utils/texts/numberText'
import type { AutoPlaceStatus, OrderFilters, PackageEntry } from '../advertiser.dto'
import { fixedAmount, trimmedAmount } from '../amounts'

export interface AdvertiserPackage {
  id: string
  name: string
  /** new contacts that it brings */
  fansNum: number
  exposure: number
  /** yuan */
  price: number
  /** the lowest group of members that may buy it, 0 for any */
  minimumPurchaseLevel: number
  minimumPurchaseLevelText: string
}

export function readPackages(entries: PackageEntry[]): AdvertiserPackage[] {
  return entries.map((entry, index) => ({
    id: entry.id || `pkg${index}`,
    name: displayText(entry.name),
    fansNum: entry.fans_num,
    exposure: entry.exposure,
    price: entry.price,
    minimumPurchaseLevel: entry.minimum_purchase_level,
    minimumPurchaseLevelText: entry.minimum_purchase_level_text,
  }))
}

/** Why a member of this group can't buy the package; empty when they can. */
export function packageDisableHint(chosen: AdvertiserPackage | undefined, groupid: number): string {
  if (!chosen?.id)
    return '套餐数据异常'
  return chosen.minimumPurchaseLevel > groupid ? '当前会员等级不足，暂时不能选择该套餐' : ''
}

export const pickFirstSelectablePackage = (packages: AdvertiserPackage[], groupid: number): string =>
  (packages.find(one => !packageDisableHint(one, groupid)) ?? packages[0])?.id ?? ''

export const packageLabel = ({ name, price }: AdvertiserPackage) => `${name} (投放预算${trimmedAmount(price)}元)`

/** The targeting of the new contacts, with the names that the member sees. */
export interface FriendFilters extends OrderFilters {
  crowd_category_name: string
  friend_label_name: string
}

export const noFilters = (): FriendFilters => ({
  crowd_category_id: 0,
  crowd_category_name: '',
  birthyear: '',
  gender: 0,
  resideprovince: '',
  residecity: '',
  residedist: '',
  friend_label_id: 0,
  friend_label_name: '',
})

/** The text of the confirmation dialog. Facts without a value are left out. */
export function buildPayConfirmContent(chosen: AdvertiserPackage, filters = noFilters()): string {
  const lines: [label: string, text: string][] = [
    ['套餐', chosen.name],
    ['好友数量', formatLocaleInt(chosen.fansNum)],
    ['曝光数量', formatLocaleInt(chosen.exposure)],
    ['支付金额', fixedAmount(chosen.price)],
    ['最低购买等级', chosen.minimumPurchaseLevelText],
    ['归属人群', filters.crowd_category_name],
    ['年龄段', filters.birthyear],
    ['性别', filters.gender ? (filters.gender === 1 ? '男' : '女') : ''],
    ['省', filters.resideprovince],
    ['市', filters.residecity],
    ['区', filters.residedist],
    ['好友标签', filters.friend_label_name],
  ]
  return lines.filter(([, text]) => text).map(([label, text]) => `${label}：${text}`).join('\n')
}

/** Texts about the progress of automatic placement. */
export function autoPlaceTexts({ threshold, max_times: most, used_times: used, balance, progress_current: current, progress_target: target }: AutoPlaceStatus) {
  const percent = target > 0 ? Math.min(100, Math.max(0, Math.round(current / target * 100))) : 0
  const hint = () => {
    if (most > 0 && used >= most)
      return '已达投放次数上限，不再自动投放'
    if (threshold > 0 && current >= threshold && balance < threshold)
      return '已达标，但流量券余额不足，暂缓投放'
    return `每累计满 ${threshold} 流量券自动投放一次`
  }
  return {
    times: most > 0 ? `${used} / ${most} 次` : `${used} 次（不限）`,
    progress: `${trimmedAmount(current)} / ${target}`,
    percent,
    hint: hint(),
  }
}
