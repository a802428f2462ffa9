import { hideMask, showMask } from '@/platform/ui'
import { state } from './state'

const holders = new Set<symbol>()

/** Shows the loading mask and returns the function that releases it. The mask disappears with the last release. */
export function holdMask(text: string): () => void {
  const holder = Symbol(text)
  holders.add(holder)
  if (!state.loading) {
    state.loading = true
    showMask(text)
  }
  return () => {
    if (holders.delete(holder) && !holders.size)
      dropMask()
  }
}

export function dropMask() {
  holders.clear()
  if (!state.loading)
    return
  state.loading = false
  hideMask()
}
