/*
 * Checks that a row's style classes yield one drawable icon with its colour, and that rows are
 * grouped by address.
 */
import { expect, it } from 'vitest'
import { grouped, iconOf } from './navItem'

// Only the first `text-` class counts: `text-nothing` names no colour, so `text-red` after it is
// ignored.
it.each([
  ['layui-icon-user text-pink', { name: 'cuIcon-people', color: '#e03997' }],
  ['cuIcon-group  text-nothing text-red', { name: 'cuIcon-group', color: undefined }],
  ['ifont other', { name: 'cuIcon-link', color: '#0081ff' }],
  [undefined, { name: 'cuIcon-link', color: '#0081ff' }],
])('icon "%s"', (icon, drawn) => expect(iconOf({ icon })).toEqual(drawn))

it('groups by the exact address and keeps the order', () => {
  const items = ['search/index', 'album/index?friend=2', 'group/index', 'album/index', ''].map(url => ({ name: '', url }))
  const urls = Object.values(grouped(items)).map(rows => rows.map(({ url }) => url))
  // `friend=2` is not a listed address, so that row goes to the rest.
  expect(urls).toEqual([['album/index'], ['group/index'], ['search/index'], ['album/index?friend=2', '']])
})
