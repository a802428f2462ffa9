/*
 * Pins down how the data centre turns loosely typed server values into display text. The tables
 * mix numbers, numeric strings, words and missing values, so they state the fallbacks as well as
 * the normal results. The last two tests cover whole records: a member merged over the shown one,
 * and a node list that loses its useless entries.
 */
import { expect, it } from 'vitest'
import { formatAccountStatus, formatStarIcons, formatStarLevel, percent, readNodes, readUser, safeFudai, safeInt, safeNum, twoDecimals } from './figures'

it('formats figures, including missing ones', () => {
  // 37 of 200 is 18.5%, which rounds up to 19; a division by 0 and a text that isn't a number both
  // end as 0%. Math.round moves halves upwards, so -2.5 becomes -2.
  expect([percent(37, 200), percent(1, 0), percent('x', 1), safeNum('12'), safeNum('x'), safeFudai(-3), safeFudai(2.5), safeInt(-2.5), twoDecimals(1234.5), twoDecimals(undefined)])
    .toEqual(['19%', '0%', '0%', 12, 0, '0', '3', '-2', '1234.50', '0.00'])
})

// 2.5 lies within the range but matches no array index, hence the empty name.
it.each([[3, '三星'], ['3', '三星'], ['五星', '五星'], [0, '无'], [7, '普通'], [-1, '普通'], ['金星', '普通'], [2.5, ''], ['', '普通']])('names the node level %s: %s', (level, name) => {
  expect(formatStarLevel(level)).toBe(name)
})

it.each([['三星', 3], ['普通会员', 0], [9, 6], [-2, 1], ['星级5', 5], ['5', 5], [2.5, 2], ['', 0], ['钻石', 0]])('draws the level %s as %i stars', (level, stars) => {
  expect(formatStarIcons(level)).toBe('⭐'.repeat(stars))
})

it.each([[1, '正常'], ['1', '1'], [2, '2'], ['账号正常', '正常'], [undefined, '正常']])('names the account status %s: %s', (status, text) => {
  expect(formatAccountStatus(status)).toBe(text)
})

it('keeps the shown values of fields that a reply leaves out, except the status', () => {
  const shown = { name: '林晓雨', level: '⭐⭐', status: '冻结', id: '1', avatar: 'a.png' }
  // A level of 0 draws no stars, so the shown stars stay.
  expect(readUser({ main_star: 0 }, shown)).toEqual({ ...shown, status: '正常' })
})

it('drops nodes without any known field', () => {
  // `{ id: 4 }` is dropped because `id` alone doesn't make a node.
  expect(readNodes([null, { id: 4 }, { createTime: '2026-01-02' }, { pool_id: 7, nodeStar: 2, ordenum: 5 }])).toEqual([
    { poolId: '0', starLevel: '0', upgraded: '无需升级', recommendTimes: '0', flowBonus: '0', createdAt: '2026-01-02' },
    { poolId: '7', starLevel: '2', upgraded: '无需升级', recommendTimes: '5', flowBonus: '0', createdAt: '--' },
  ])
})
