/*
 * Checks how raw rows become one entry per group, how roles are counted and filtered, and how a
 * selection is matched with the available groups.
 */
import { expect, it } from 'vitest'
import { canonicalizeGroupsById, canonicalizeSelectedGroupIds, countGroupsByRole, filterGroupsByRole, intersectSelectedWithAvailable } from './groupRoles'

/**
 * '12' and 12 are one group whose roles are spread over two rows. The ids 0 and 'x' are invalid,
 * which leaves three groups.
 */
const groups = [
  { id: '12', name: '插花', is_founder: 1 },
  { id: 12, name: '又一行', is_manager: '1' },
  { id: 0, name: '没有编号' },
  { id: 'x' },
  { id: 7, name: '观鸟', is_manager: 1, is_founder: '0' },
  { id: 9, name: '读书' },
]

it('counts each group once, with the founder role before the manager role', () => {
  expect(canonicalizeGroupsById(groups)).toEqual([
    { id: 12, name: '插花', is_founder: 1, is_manager: 1 },
    { id: 7, name: '观鸟', is_founder: 0, is_manager: 1 },
    { id: 9, name: '读书', is_founder: 0, is_manager: 0 },
  ])
  expect(countGroupsByRole(groups)).toEqual({ all: 3, founder: 1, manager: 1, member: 1 })
  // Group 12 has both roles but is listed only as founder. An unknown role filters nothing.
  expect(['founder', 'manager', 'member', 'anything'].map(role => filterGroupsByRole(groups, role).map(({ id }) => id))).toEqual([[12], [7], [9], [12, 7, 9]])
})

it('keeps the order of the selected groups, and drops groups that are no longer available', () => {
  // 9 comes twice, as text and as number, and keeps its first place.
  expect(canonicalizeSelectedGroupIds(['9', 7, 9, 1.5, '', null, -1])).toEqual([9, 7])
  expect(canonicalizeSelectedGroupIds('9')).toEqual([])
  expect(intersectSelectedWithAvailable([9, '5', '12'], groups)).toEqual([9, 12])
})
