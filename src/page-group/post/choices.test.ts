/*
 * Checks how the readers in choices.ts turn differently shaped server data into one form.
 * Table-driven cases feed lists, tags, categories and industries to the functions directly, with
 * no mocks. The cases share `sports`, and the industry lookups share `tree`.
 */
import { expect, it } from 'vitest'
import { chosenTags, findCategory, matchIndustry, readChoices, readIndustries, readTags } from './choices'

const sports = { id: 2, name: '运动' }

it.each([
  ['texts', ['同城', '运动'], [{ id: 1, name: '同城' }, sports]],
  ['objects', [{ name: '' }, { value: '2', title: '运动' }, { label: '美食' }], [sports, { id: 3, name: '美食' }]],
  ['one text', '同城, ,运动', [{ id: 1, name: '同城' }, sports]],
  ['texts with ids as keys', { 2: '运动', x: '美食' }, [sports, { id: 'x', name: '美食' }]],
  ['objects with ids as keys', { 2: { name: '运动' }, 9: { id: 4, name: '美食' } }, [sports, { id: 4, name: '美食' }]],
  ['nothing', null, []],
])('reads choices sent as %s', (_, list, choices) => {
  // Ids without an own id or key are positions. In an array a nameless entry still uses up its
  // position, so 美食 in third place gets 3; blanks in a comma-separated text go before numbering,
  // so 运动 gets 2.
  expect(readChoices(list)).toEqual(choices)
  expect(readTags(list)).toEqual(choices.map(({ name }) => name))
})

it('removes blanks and duplicates from tags, and keeps three', () => {
  expect(chosenTags(' 户外 ,户外,,美食,摄影,阅读')).toEqual(['户外', '美食', '摄影'])
  expect(chosenTags(null)).toEqual([])
})

it.each([[2, 2], ['2', 2], ['运动', 2], ['钓鱼', undefined], [0, undefined]])('finds the category %s', (category, id) => {
  expect(findCategory([{ id: 1, name: '同城' }, sports], category)?.id).toBe(id)
})

/**
 * The first branch falls back to `children` because its `tags` are empty. The second has tags, so
 * 家政 never becomes an option.
 */
const tree = readIndustries([
  { id: 1, name: '教育', tags: [], children: { a: { id: 11, name: '学前教育' } } },
  { id: 2, name: '生活', tags: [{ id: 21, name: '餐饮' }], children: [{ id: 22, name: '家政' }] },
])

it.each([
  [21, { branch: 1, industry: 21, text: '生活 - 餐饮' }],
  ['11', { branch: 0, industry: 11, text: '教育 - 学前教育' }],
  [99, { branch: -1, industry: 99, text: '' }],
  ['做生活类餐饮', { branch: 1, industry: 21, text: '生活 - 餐饮' }],
  ['教育咨询', { branch: 0, industry: '教育咨询', text: '教育咨询' }],
  [0, { branch: -1, industry: 0, text: '' }],
])('finds the industry %s', (industry, choice) => expect(matchIndustry(tree, industry)).toEqual(choice))
