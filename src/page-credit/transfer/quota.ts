import type { TransferData } from './transfer.dto'

type Quota = Pick<TransferData, 'outflow_unlimited' | 'outflow_remaining' | 'creditname'>

/** Whether the member's level limits how many points they may transfer. */
export const showOutflowQuota = ({ outflow_unlimited = true, outflow_remaining = -1 }: Quota) => !outflow_unlimited && outflow_remaining >= 0

/** Why the entered points can't be transferred; empty when they can. */
export function quotaError(data: Quota, entry: string): string {
  const { outflow_remaining: remaining = 0 } = data
  if (!showOutflowQuota(data) || (Number.parseInt(entry, 10) || 0) <= remaining)
    return ''
  return remaining > 0
    ? `超出当前会员等级的转出额度，最多还能转出 ${remaining}${data.creditname}`
    : `当前会员等级的${data.creditname}转出额度已用完，升级会员可解除限制`
}
