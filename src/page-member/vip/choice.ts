import type { VipGroup, VipPageData } from './vip.dto'

/** The ids of the groups in their order. */
export const groupKeys = ({ groups }: Pick<VipPageData, 'groups'>) => Object.keys(groups ?? {}).map(Number).sort((one, other) => one - other)

const idAt = ({ groups }: Pick<VipPageData, 'groups'>, key?: number) => (key !== undefined && groups?.[key]?.groupid) || key || 0

/** The group that is selected at first: the member's own if it costs something, else the third. */
export function resolveDefaultGroupid(data: Pick<VipPageData, 'groups' | 'mygroup'>): number {
  const { groupid: own = 0, price = 0, credit = 0 } = data.mygroup ?? {}
  const keys = groupKeys(data)
  if (!keys.length || ((price > 0 || credit > 0) && data.groups?.[own]))
    return own
  return idAt(data, keys[2] ?? keys.at(-1)) || own
}

/** The selected group if the reply has it, else the member's own, else the first. */
export function shownGroup(data: VipPageData, chosen: number): VipGroup | undefined {
  const { groups = {}, mygroup } = data
  return groups[chosen] ?? groups[mygroup?.groupid ?? 0] ?? groups[groupKeys(data)[0] ?? '']
}

/** Whether the selected group can be bought. */
export function footerVisible({ group_level, mygroup, vipexpire }: VipPageData, group: VipGroup): boolean {
  if (group_level > 0)
    return group.credit !== 0 && group.credit > (mygroup?.credit ?? 0)
  return group.price !== 0 && (group.groupid !== mygroup?.groupid || vipexpire !== 0)
}

/** The page that opens after the payment: from the third group on, the card plan. */
export const pageAfter = (data: VipPageData, groupid: number) => groupKeys(data).indexOf(groupid) >= 2 ? 'recommend/plan' : undefined
