import { core } from '@/core'
import type { DistributionAccess } from './distribution.dto'

const inPlace = 1

/** Keeps distributors, leads who may become one to the form, and turns everybody else away. */
export function requireDistributor({ iscommission, canapply }: DistributionAccess): boolean {
  if (iscommission)
    return true
  if (canapply)
    core.navito('commission/apply', {}, inPlace)
  else
    core.toast('暂未开放', 'back', 'error')
  return false
}
