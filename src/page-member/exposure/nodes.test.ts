/*
 * Checks how raw server entries become nodes and packages, and which of them is selected at first.
 * The two fixtures mix field names, number texts and gaps, and the cases below share them.
 */
import { expect, it } from 'vitest'
import { shapeOf } from '@/core/shapes'
import type { ExposureNodeEntry, ExposurePackageEntry, ExposurePageData } from './exposure.dto'
import { baseNodeKey, findNode, firstSelectable, labelOf, packageDisableHint, readMainNode, readExposurePackages, readSubNodes } from './nodes'

/**
 * The last entry has no id, so its index makes it `pkg3`. Its level 0 sets no limit, so it fits a
 * node with any stars.
 */
const packages = readExposurePackages(shapeOf<ExposurePackageEntry[]>().take([{ id: 1, target_star: 1 }, { id: 2, starLevel: 2 }, { id: 3, starLevel: 3 }, { starLevel: 0 }]))
const nodes = readSubNodes(shapeOf<ExposureNodeEntry[]>().take([{ pool_member_id: 7, star_level: '2.9', frozen: 1 }, { nodeId: '', pool_member_id: 8, name: '', nodeName: '工作室', purchase_star_level: 25 }]))

// With 5 stars, the levels 1, 2 and 3 are all too low, which leaves `pkg3`.
it.each([[0, '1'], [2, '2'], [3, '3'], [5, 'pkg3']])('for %i stars, selects package %s at first', (stars, id) => {
  expect(firstSelectable(packages, stars)).toBe(id)
})

it('disables packages below the stars of a node', () => {
  expect([packageDisableHint(packages[1], 3), packageDisableHint(packages[3], 3), packageDisableHint(undefined, 0)]).toEqual(['不可购买低于当前星级的套餐', '', '未找到所选套餐'])
  expect(firstSelectable(packages.slice(0, 3), 4)).toBe('')
})

it('reads nodes with any of the field names', () => {
  expect(nodes.map(({ key, stars }) => [key, stars])).toEqual([['7', 2], ['8', 20]])
  expect(nodes.map(labelOf)).toEqual(['7 · 冻结', '工作室 · 正常'])
  // Neither main id is given, so the entry with `fid` 0 supplies the key.
  expect(readMainNode(shapeOf<Partial<ExposurePageData>>().take({ pool_nodes: [{ fid: 3, pool_member_id: 1 }, { fid: '0', pool_member_id: 9 }], user: { advertiserStar: 4 } }))).toMatchObject({ poolKey: '9', stars: 4 })
})

it('selects the server’s node at first, if it is in the list', () => {
  // An unknown '9' falls back to MAIN only when there are nodes to compare it with.
  expect([baseNodeKey([], nodes), baseNodeKey([''], []), baseNodeKey(['8'], nodes), baseNodeKey(['9'], nodes), baseNodeKey(['9'], [])]).toEqual(['MAIN', 'MAIN', '8', 'MAIN', '9'])
  expect(labelOf(findNode(nodes, '9'))).toBe('子账号')
})
