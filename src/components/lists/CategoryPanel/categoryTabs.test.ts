/*
 * Checks how the text of an icon becomes a picture or a class, and where the list is found in a
 * reply.
 */
import { expect, it } from 'vitest'
import { categoryTabs } from './categoryTabs'

// A space keeps "/ a" from counting as a path. It then gets the first fallback icon, like an empty
// text, because its place is 0.
it.each([
  ['layui-icon layui-icon-star big', 'cuIcon-favorfill'],
  ['layui-icon-leaf', 'layui-icon-leaf'],
  ['red cuIcon-read', 'cuIcon-read'],
  ['', 'cuIcon-light'],
  ['/icons/a.png', ''],
  ['HTTPS://example.com/a.png', ''],
  ['images/a.png', ''],
  ['/ a', 'cuIcon-light'],
])('draws the icon "%s"', (icon, iconClass) => {
  expect(categoryTabs([{ id: 1, name: '', icon }])[0]).toMatchObject({ iconClass, iconIsImage: !iconClass })
})

it('finds the categories in every format of the reply, each followed by its children', () => {
  // Children may be an object instead of an array; the one without an id is dropped.
  const list = [{ id: 1, name: '同城', children: { a: { id: 11, name: '邻里' }, b: { name: '无' } } }, { id: 2, name: '运动' }]
  for (const reply of [list, { groupCategory: list }, { data: list }, { data: { groupCategory: list } }, { message: { groupCategory: list } }])
    expect(categoryTabs(reply).map(({ id }) => id)).toEqual([1, 11, 2])
  expect(categoryTabs({ message: '无权访问', type: 'error' })).toEqual([])
})
