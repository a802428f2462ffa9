import { core } from '@/core'
import { inPlace } from '@/core/openModes'
import type { DistributionAccess } from './distribution.dto'

/** True for distributors. Other members are sent to the application form, or back when they may not apply. */
export function requireDistributor({ iscommission, canapply }: DistributionAccess): boolean {
  if (iscommission)
    return true
  if (canapply)
    core.navito('commission/apply', {}, inPlace)
  else
    core.toast('暂未开放', 'back', 'error')
  return false
}
