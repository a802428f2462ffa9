import type { StyleConfig } from '@/core/configuration.dto'
import { channels, ColorList, lightColors, tagColors } from './namedColors'

/**
 * The CSS variables of a theme record. They must be set on the root element, where the widgets derive their own colours
 * from them.
 */
export function themeVariables(style: StyleConfig): Record<string, string> {
  const theme = ColorList[style.actcolor ?? ''] ?? '#05c160'
  return {
    '--theme': theme,
    '--theme-rgb': channels(theme),
    '--theme-dark': `rgb(${channels(theme, 0.8)})`,
    ...tagColors(theme),
    '--on-theme': lightColors.has(style.actcolor ?? '') ? 'var(--ink)' : '#fff',
    '--link': style.link || '#0081ff',
    '--active': style.active || '#04be02',
    '--own-bubble': style.chatbg || '#95ec69',
  }
}
