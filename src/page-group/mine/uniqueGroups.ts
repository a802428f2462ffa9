import { isRecord } from '@/shared/values'

/** Removes later duplicates of a group. Entries without an id, or with the id 0, are all kept. */
export function uniqueGroupsById<Group>(list: Group[]): Group[] {
  const seen = new Set<number>()
  return (Array.isArray(list) ? list : []).filter((group) => {
    const id = isRecord(group) ? String(group.id ?? '').trim() : ''
    const number = /^\d+$/.test(id) ? Number(id) : 0
    if (!number || !seen.has(number))
      return Boolean(seen.add(number))
    return false
  })
}
