import type { CSSProperties } from 'vue'
import type { DiyConfigs, DiyEntry } from './qamDiy.dto'

/** What every block is given; it names its own settings: `defineProps<BlockProps<BlankParams>>()`. */
export interface BlockProps<Params = object> {
  params: Params
  data?: DiyEntry[]
  configs?: DiyConfigs
  /** 1 for the goods at the end of the page, which grow */
  isMore?: number
}

/** What blocks tell the renderer. */
export interface BlockEvents {
  /** somebody tapped this link */
  jumpToUrl: [link?: string]
  /** a search bar lies over the top of the page */
  showTop: []
}

/** A length for a style. */
export const units = (length = 0) => `calc(${length} * var(--unit))`

export function padding(topAndBottom?: number, leftAndRight?: number): CSSProperties {
  return { padding: `${units(topAndBottom)} ${units(leftAndRight)}` }
}
