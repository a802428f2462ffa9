import { isRecord } from '@/shared/values'

/** Each group once, at its first place; what has no number, or the number 0, stays as it is. */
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
