/*
 * Checks which entries survive: '007' and the last 7 repeat the first 7, while zeros, undefined
 * and null stay.
 */
import { expect, it } from 'vitest'
import { uniqueGroupsById } from './uniqueGroups'

it('removes duplicate groups, also when the ids are written differently', () => {
  const ids = [7, '007', 0, 0, undefined, 7].map(id => ({ id }))
  expect(uniqueGroupsById([...ids, null])).toEqual([{ id: 7 }, { id: 0 }, { id: 0 }, { id: undefined }, null])
})
