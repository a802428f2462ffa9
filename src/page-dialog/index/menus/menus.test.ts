/*
 * Checks which buttons different viewers get from shortcutMenus and how movedMenu reorders them.
 * Both tests start from one group whose saved menu holds a provider entry, and compare only ids.
 */
import { expect, it } from 'vitest'
import type { ShortcutMenuItem } from './chatMenus.dto'
import { type MenuSource, movedMenu, shortcutMenus } from './menus'

/**
 * Member 1 is the founder, so the default viewer 2 is an ordinary member.
 */
const group: MenuSource = { gid: 4, founder: 1, isFounderProvider: false, menu: [{ id: 'info', name: 'x' }, { id: 'provider' }, { id: 7, name: 'own' }] as ShortcutMenuItem[] }
const ids = (source: Partial<MenuSource>, viewer = 2) => shortcutMenus({ ...group, ...source }, viewer).map(({ id }) => id)

// The third case empties the saved menu, so both entries in its result are the built-in ones,
// added because viewer 1 is the founder.
it.each([
  ['a member', {}, 2, ['group_qrcode_lockfan', 'info', 7]],
  ['a member of a provider\'s group', { isFounderProvider: true }, 2, ['group_qrcode_lockfan', 'info', 'provider', 7]],
  ['a provider in the own group', { isFounderProvider: true, menu: [] }, 1, ['group_qrcode_lockfan', 'provider']],
  ['a private chat', { gid: 0, menu: undefined }, 1, []],
])('the buttons for %s', (_, source, viewer, expected) => expect(ids(source, viewer)).toEqual(expected))

it('moves an entry within the list', () => {
  // The provider entry is filtered out here, which leaves the QR code button, info and 7.
  const menus = shortcutMenus(group, 2)
  const moved = (id: string | number, direction: 'up' | 'down') => movedMenu(menus, id, direction).map(({ id }) => id)
  expect(moved('info', 'up')).toEqual(['info', 'group_qrcode_lockfan', 7])
  expect(moved('info', 'down')).toEqual(['group_qrcode_lockfan', 7, 'info'])
  // Moves beyond either end leave the order as it was.
  expect(moved('group_qrcode_lockfan', 'up')).toEqual(['group_qrcode_lockfan', 'info', 7])
  expect(moved(7, 'down')).toEqual(['group_qrcode_lockfan', 'info', 7])
})
