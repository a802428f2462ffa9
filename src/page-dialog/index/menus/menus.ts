/*
 * Builds the button list of a conversation from its saved menu and reorders it without changing
 * the given arrays. Groups get built-in entries that the saved menu lacks, while other
 * conversations keep just their saved ones.
 */
import type { ShortcutMenuItem } from './chatMenus.dto'

export interface MenuSource {
  menu?: ShortcutMenuItem[]
  /** 0 outside groups */
  gid: number
  founder: number
  isFounderProvider: boolean
}

const names: Record<string, string> = { material: '素材中心', info: '群设置', points: '群签到' }

const groupCode: ShortcutMenuItem = {
  id: 'group_qrcode_lockfan',
  name: '群码锁粉',
  url: '',
  icon: 'cuIcon-qr_code',
  color: 'text-green',
  action: 'openGroupQrcodeLockFan',
  status: 1,
}

/** Hidden until the founder enables it. */
const provider: ShortcutMenuItem = {
  id: 'provider',
  name: '服务商',
  url: '',
  icon: 'cuIcon-shop',
  color: 'text-orange',
  action: 'openProviderTrade',
  status: 0,
}

export function shortcutMenus({ menu = [], gid, founder, isFounderProvider }: MenuSource, viewer: number): ShortcutMenuItem[] {
  // Known ids get a fixed name whatever was saved. The copies keep the caller's items unchanged.
  const given = menu.map(item => ({ ...item, name: names[item.id] ?? item.name }))
  if (gid <= 0)
    return given
  const has = (id: string) => given.some(item => item.id === id)
  // A saved provider entry is dropped when the founder is no provider.
  const own = isFounderProvider ? given : given.filter(({ id }) => id !== provider.id)
  return [
    ...has('group_qrcode_lockfan') ? [] : [groupCode],
    ...own,
    ...isFounderProvider && founder === viewer && !has('provider') ? [provider] : [],
  ]
}

/** The list with one entry moved up or down by one. */
export function movedMenu(menus: ShortcutMenuItem[], id: ShortcutMenuItem['id'], direction: 'up' | 'down'): ShortcutMenuItem[] {
  const at = menus.findIndex(item => item.id === id)
  const to = direction === 'up' ? at - 1 : at + 1
  // Covers an unknown id and both ends of the list; the same array is returned.
  if (at < 0 || !menus[to])
    return menus
  // The target index still fits after the removal: moving b down in a, b, c gives to = 2, and
  // inserting at 2 into a, c yields a, c, b.
  const moved = menus.filter(item => item.id !== id)
  moved.splice(to, 0, menus[at]!)
  return moved
}
