/*
 * Checks which icon a category gets and in which places of a reply the categories are found.
 */
import { expect, it } from 'vitest'
import { categoryTabs } from './categories'

// An empty class means that the icon is drawn as an image.
it.each([
  ['layui-icon layui-icon-star big', 'cuIcon-favorfill'],
  ['layui-icon-leaf', 'layui-icon-leaf'],
  ['red cuIcon-read', 'cuIcon-read'],
  ['', 'cuIcon-vipcard'],
  ['/icons/a.png', ''],
  ['HTTPS://example.com/a.png', ''],
  ['images/a.png', ''],
  ['/ a', 'cuIcon-vipcard'],
])('draws the icon "%s"', (icon, iconClass) => {
  // Index 0 is the tab for all categories.
  expect(categoryTabs([{ id: 1, name: '', icon }])[1]).toMatchObject({ iconClass, iconIsImage: !iconClass })
})

it('finds the categories wherever the server puts them, with their own behind them', () => {
  const list = [{ id: 1, name: '同城', children: { a: { id: 11, name: '邻里' }, b: { name: '无' } } }, { id: 2, name: '运动' }]
  // A child follows its parent, and the child without an id gets no tab.
  for (const reply of [list, { groupCategory: list }, { data: list }, { data: { groupCategory: list } }, { message: { groupCategory: list } }])
    expect(categoryTabs(reply).map(({ id }) => id)).toEqual([0, 1, 11, 2])
  // Here `message` is a text, so only the first tab is left.
  expect(categoryTabs({ message: '无权访问', type: 'error' })).toHaveLength(1)
})
