/*
 * Turns a stored record into a complete one: lists become trimmed arrays without empty items, and
 * missing fields get defaults.
 */
import type { CooperationTarget, StoredTarget } from './cooperationTarget.dto'

const listOf = (value: string[] | string = []) =>
  (typeof value === 'string' ? value.split(',') : value).map(item => item.trim()).filter(Boolean)

export function targetOf(stored: StoredTarget = {}): CooperationTarget {
  // Defaults replace undefined only: a stored 0 for wechat stays 0, and null would pass through.
  const { status = 0, wechat = 1, hello_wechat = '', gender = 0, resideprovince = '' } = stored
  return {
    status,
    wechat,
    hello_wechat,
    gender,
    age_ranges: listOf(stored.age_ranges),
    resideprovince,
    residecities: listOf(stored.residecities),
    residedists: listOf(stored.residedists),
    industry_categories: listOf(stored.industry_categories),
    occupation_categories: listOf(stored.occupation_categories),
  }
}
