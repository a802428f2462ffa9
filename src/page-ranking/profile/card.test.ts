/*
 * Checks the plain functions behind the business card: reading codes and choices in their
 * different forms, keeping a brand link, and finding the first missing field.
 */
import { expect, it } from 'vitest'
import { availableTags, choicesOf, identitiesOf, keptLink, openParent, validationError } from './card'

/**
 * Children come once as an object and once as a list.
 */
const tree = [{ id: 3, name: '甲', children: { a: { id: 12, name: '一' } } }, { id: 5, name: '乙', children: [{ id: 7, name: '二' }] }]

// Only codes of exactly two parts name a child, so "3_12_1" is passed over and the whole category
// 5 opens. Unreadable or unknown parents give 0.
it.each([
  [['5', '3_12'], 3],
  [['5', '3_12_1'], 5],
  [['5_7'], 5],
  [['x_7', '5'], 0],
  [['9'], 0],
  [[], 0],
])('%j opens category %i', (codes, parent) => expect(openParent(codes, tree)).toBe(parent))

// An empty list is a real choice of nothing and blocks the older field; an empty text doesn't.
it.each([
  [' 1, 3 ,,', undefined, ['1', '3']],
  [4, undefined, ['4']],
  ['', '3_12', ['3_12']],
  [undefined, '3_12', ['3_12']],
  [[], '3_12', []],
])('reads the choices %j, else %j', (value, older, choices) => expect(choicesOf(value, older)).toEqual(choices))

it('keeps the old link when one part is missing, and removes it when both are', () => {
  const before = '{"name":"官网","url":"https://a.example"}'
  expect([keptLink({ name: '新', url: '' }, before), keptLink({ name: '', url: '' }, before), keptLink({ name: '新', url: 'b' }, before)])
    .toEqual([before, '', '{"name":"新","url":"b"}'])
})

it('requires a tag only if the chosen identities have any', () => {
  const occupations = [{ title: '店主', tags: ['面包', '咖啡'] }, { title: '作者', tags: [] }]
  const card = { requires: ['occupationmulti'], occupations, memberData: {} }
  const member = { wechat_no: 'lin' }
  expect(availableTags(occupations, identitiesOf({ occupation: '作者,,店主' }))).toEqual(['面包', '咖啡'])
  expect(validationError(card, { occupation: '店主' }, member)).toBe('请至少选择一个专属标签')
  // The missing WeChat number is reported before the missing tag.
  expect(validationError(card, { occupation: '店主' }, {})).toBe('请填写微信号')
  expect(validationError(card, { occupation: '作者' }, member)).toBeUndefined()
  expect(validationError({ ...card, occupations: [] }, { occupation: '店主' }, member)).toBeUndefined()
})
