/*
 * Checks how stored targets are read and how the chosen categories, cities and districts react to
 * a change. The tree gives one parent its children as a record and the other as an array, so
 * lookups are tried on both forms.
 */
import { expect, it } from 'vitest'
import { isWhole, withChild, without, withWhole } from '@/components/forms/CategoryCard/categories'
import type { Category } from '@/components/forms/CategoryCard/categoryCard.dto'
import { districtsOf, toggleCity } from '@/components/forms/RegionCard/districts'
import { firstParent } from './firstParent'
import { targetOf } from './target'

const tree: Category[] = [{ id: 3, name: '甲', children: { a: { id: 11, name: '一' } } }, { id: 5, name: '乙', children: [{ id: 12, name: '二' }] }]

it('reads lists that are stored as texts', () => {
  // The space before 5 is trimmed, the empty text gives no city, and wechat becomes 1 because it
  // is missing.
  expect(targetOf({ age_ranges: '18-22,46+', industry_categories: '3_12, 5', residecities: '' })).toMatchObject({
    wechat: 1,
    age_ranges: ['18-22', '46+'],
    industry_categories: ['3_12', '5'],
    residecities: [],
  })
})

it('chooses a whole category or single children, and leaves the others alone', () => {
  const chosen = withChild(withChild(['5_12'], 3, 11), 3, 13)
  expect(chosen).toEqual(['5_12', '3_11', '3_13'])
  const all = withWhole(chosen, 3)
  expect([all, isWhole(all, 3)]).toEqual([['5_12', '3'], true])
  expect(withChild(all, 3, 11)).toEqual(['5_12', '3_11'])
  // 33_1 stays because the prefix compared is 3_, not 3.
  expect(without(['33_1', '3', '3_1'], 3)).toEqual(['33_1'])
})

// 3_12 opens 5, as a child is found by its own id: 12 stands below 5 in this tree.
it.each([[['3_12', '5'], 5], [['3'], 3], [['9'], 0], [[], 0]])('%j opens category %i', (codes, parent) => expect(firstParent(codes, tree)).toBe(parent))

it('removing a city removes its districts, except for names that another chosen city has, too', () => {
  const cities = [{ name: '一市', children: [{ name: '东区' }, { name: '西区' }] }, { name: '二市', children: [{ name: '东区' }, { name: '南区' }] }]
  const both = { residecities: ['一市', '二市'], residedists: ['东区', '西区', '南区'] }
  expect(districtsOf(cities, both.residecities)).toEqual(['东区', '西区', '南区'])
  // 东区 stays because 二市 has it too; 西区 belonged to 一市 alone.
  expect(toggleCity(cities, both, '一市')).toEqual({ residecities: ['二市'], residedists: ['东区', '南区'] })
})
