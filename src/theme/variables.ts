import type { StyleConfig } from '@/core/configuration.dto'
import { ColorList, lightColors } from './namedColors'

/**
 * The CSS variables of a theme record. They must be set on the root element, where the widgets derive their own colours
 * from them.
 */
export function themeVariables(style: StyleConfig): Record<string, string> {
  return {
    '--theme': ColorList[style.actcolor ?? ''] ?? '#05c160',
    '--on-theme': lightColors.has(style.actcolor ?? '') ? 'var(--ink)' : '#fff',
    '--link': style.link || '#0081ff',
    '--active': style.active || '#04be02',
    '--own-bubble': style.chatbg || '#95ec69',
  }
}
