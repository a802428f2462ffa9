import { watch } from 'vue'
import { pageStack, topPage } from '@/platform/pages'
import { hideMask, showMask } from '@/platform/ui'
import { state } from './state'

interface Holder {
  text: string
  page?: number
}

const holders = new Set<Holder>()

/** A page that the member has left waits for its answer without covering the others. */
function update() {
  const holder = [...holders].find(({ page }) => page === undefined || page === topPage()?.id)
  if (state.loading === !!holder)
    return
  state.loading = !!holder
  if (holder)
    showMask(holder.text)
  else
    hideMask()
}

watch(pageStack, update, { flush: 'sync' })

/**
 * Covers a page with the loading mask and returns the function that releases it. The mask disappears with the last
 * release, or when the page is left.
 */
export function holdMask(text: string, page = topPage()?.id): () => void {
  const holder = { text, page }
  holders.add(holder)
  update()
  return () => {
    if (holders.delete(holder))
      update()
  }
}

export function dropMask() {
  holders.clear()
  update()
}
