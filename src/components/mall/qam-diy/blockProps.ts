import type { CSSProperties } from 'vue'
import type { DiyConfigs, DiyEntry } from './qamDiy.dto'

/** The props of every block. A block adds the type of its own settings: `defineProps<BlockProps<BlankParams>>()`. */
export interface BlockProps<Params = object> {
  params: Params
  data?: DiyEntry[]
  configs?: DiyConfigs
  /** 1 for a block of goods at the end of the page, which loads more while scrolling */
  isMore?: number
}

/** The events of blocks. */
export interface BlockEvents {
  /** a link was tapped */
  jumpToUrl: [link?: string]
  /** a search bar covers the top of the page */
  showTop: []
}

/** Converts design units into a CSS length. */
export const units = (length = 0) => `calc(${length} * var(--unit))`

export function padding(topAndBottom?: number, leftAndRight?: number): CSSProperties {
  return { padding: `${units(topAndBottom)} ${units(leftAndRight)}` }
}
