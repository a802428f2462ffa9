/*
 * Supplies the shortcut menu of a new group and checks the one a manager sends. A malformed list
 * or a link with a foreign scheme is refused as a whole, whereas overlong texts are just cut.
 */
import type { ShortcutMenuItem } from '../../src/page-dialog/index/menus/chatMenus.dto'
import { isRecord, Refusal, text } from '../routing'

const MAX_ITEMS = 30

/** The menu of a new group. */
export const defaultMenu: ShortcutMenuItem[] = [
  { id: 'info', name: '群设置', url: '', icon: 'cuIcon-settings', color: 'text-blue', action: 'openGroupinfo', status: 1 },
  { id: 'material', name: '素材中心', url: '', icon: 'cuIcon-pic', color: 'text-orange', action: 'openMaterial', status: 1 },
  { id: 'points', name: '群签到', url: '', icon: 'cuIcon-footprint', color: 'text-red', action: 'openPoints', status: 1 },
  { id: 'course', name: '群课程', url: '', icon: 'cuIcon-video', color: 'text-purple', action: 'openGroupCourse', status: 1 },
  { id: 'more', name: '添加', url: '', icon: 'cuIcon-roundaddfill', color: 'text-grey', action: 'openAddModal', status: 0 },
]

/** Validates a menu that a manager has arranged. */
export function readMenu(menu: unknown): ShortcutMenuItem[] {
  if (!Array.isArray(menu) || menu.length > MAX_ITEMS || !menu.every(isRecord))
    throw new Refusal('功能入口有误')
  return menu.map(({ id, name, url, icon, color, action, status }) => {
    // Cut before the test, so the text tested is the text stored. A scheme other than http or
    // https, as in mailto:a, is refused; page/a has none and passes.
    const address = text(url).slice(0, 2048)
    // All members can tap the entry, so its link must not run code.
    if (/^(?!https?:)[a-z][\w+.-]*:/i.test(address))
      throw new Refusal('链接无效')
    // Copies just these fields, so extra ones aren't stored. Status becomes 0 or 1: "5" gives 1, a
    // missing one 0.
    return {
      id: typeof id === 'number' ? id : text(id).slice(0, 40),
      name: text(name).slice(0, 20),
      url: address,
      icon: text(icon).slice(0, 60),
      color: text(color).slice(0, 40),
      action: text(action).slice(0, 40),
      status: Number(Boolean(Number(status))),
    }
  })
}
