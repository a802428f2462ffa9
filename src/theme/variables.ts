import type { StyleConfig } from '@/core/configuration.dto'
import { ColorList, lightColors } from '@/utils/colors'

/**
 * The style sheet's variables for a theme record. They belong on the document's root element: the widgets
 * derive their own colours there.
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
