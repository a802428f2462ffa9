/*
 * Turns the server's loosely typed group rows into one entry per group, with numeric ids and flags
 * of 0 or 1, and sorts the groups by role. Counting, filtering and matching a selection all go
 * through canonicalizeGroupsById first, so they accept raw lists as well as cleaned ones. Anything
 * that isn't a list counts as empty.
 */
import { isRecord } from '@/shared/values'
import type { BotCourseGroup } from './botcourse.dto'

export const ROLE_ALL = 'all'
export const ROLE_FOUNDER = 'founder'
export const ROLE_MANAGER = 'manager'
export const ROLE_MEMBER = 'member'

type GroupRole = typeof ROLE_FOUNDER | typeof ROLE_MANAGER | typeof ROLE_MEMBER

/** Accepts ids as numbers or texts. 0 for an invalid id. */
function groupId(value: unknown): number {
  // The check of the type matters: Number(true) is 1 and would otherwise pass as an id.
  const id = typeof value === 'number' || (typeof value === 'string' && value.trim()) ? Number(value) : 0
  return Number.isInteger(id) && id > 0 ? id : 0
}

/**
 * 1, '1' and true give 1; other values such as 2 or undefined give 0.
 */
const flag = (value: unknown) => Number(Number(value) === 1)

/** Removes duplicates. A group gets the roles of all its rows. */
export function canonicalizeGroupsById(list: unknown): BotCourseGroup[] {
  const groups = new Map<number, BotCourseGroup>()
  for (const row of Array.isArray(list) ? list.filter(isRecord) : []) {
    const id = groupId(row.id)
    // Id 0 is never stored, so a row with an invalid id finds no known group and is dropped. The
    // first row of a group sets its name and other fields, and later rows only add roles.
    const known = groups.get(id)
    const [is_founder, is_manager] = [flag(row.is_founder), flag(row.is_manager)]
    if (known)
      Object.assign(known, { is_founder: known.is_founder | is_founder, is_manager: known.is_manager | is_manager })
    else if (id)
      groups.set(id, { ...row as unknown as BotCourseGroup, id, is_founder, is_manager })
  }
  return [...groups.values()]
}

export function canonicalizeSelectedGroupIds(ids: unknown): number[] {
  // Invalid ids have become 0 and are filtered out. The set keeps the place of the first
  // occurrence.
  return Array.isArray(ids) ? [...new Set(ids.map(groupId).filter(Boolean))] : []
}

/** The founder role comes before the manager role. */
export function classifyGroupRole(group: unknown): GroupRole {
  if (!isRecord(group))
    return ROLE_MEMBER
  // Expects the numeric flags of canonicalizeGroupsById: a raw row with is_founder '1' would count
  // as a member.
  return group.is_founder === 1 ? ROLE_FOUNDER : group.is_manager === 1 ? ROLE_MANAGER : ROLE_MEMBER
}

export function countGroupsByRole(list: unknown): Record<GroupRole | typeof ROLE_ALL, number> {
  const groups = canonicalizeGroupsById(list)
  const counts = { all: groups.length, founder: 0, manager: 0, member: 0 }
  // Each group adds to exactly one role, so the three roles add up to `all`.
  groups.forEach(group => counts[classifyGroupRole(group)]++)
  return counts
}

export function filterGroupsByRole(list: unknown, role: string): BotCourseGroup[] {
  const groups = canonicalizeGroupsById(list)
  return [ROLE_FOUNDER, ROLE_MANAGER, ROLE_MEMBER].includes(role) ? groups.filter(group => classifyGroupRole(group) === role) : groups
}

/** The selected groups that are still available, in the order of their selection. */
export function intersectSelectedWithAvailable(selected: unknown, groups: unknown): number[] {
  const available = new Set(canonicalizeGroupsById(groups).map(({ id }) => id))
  return canonicalizeSelectedGroupIds(selected).filter(id => available.has(id))
}
