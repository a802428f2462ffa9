import { computed, ref } from 'vue'
import { frameRect } from '@/platform/frame'

type PanelName = 'commentPanel' | 'shareVideo' | 'addTag'
/** Opens a panel. Without a name, it closes the open one; a late answer names the `own` panel, so that it closes no other. */
export type OpenPanel = (name?: PanelName, own?: PanelName) => void

/** part of the page's height */
const COMMENT_SHARE = 0.65
/** px */
const SHARE_HEIGHT = 320

/** The panels below the video, one at a time. The video shrinks to stay visible above them. */
export function usePanels() {
  const showmodal = ref<PanelName>()
  /** px left for the video; fixed when a panel opens, since a keyboard changes the page's height */
  const rest = ref(0)

  function doShowModal(name?: PanelName, own = showmodal.value) {
    if (own !== showmodal.value)
      return
    const { height } = frameRect()
    if (name === 'commentPanel')
      rest.value = Math.round(height * (1 - COMMENT_SHARE))
    else if (name === 'shareVideo')
      rest.value = height - SHARE_HEIGHT
    showmodal.value = name
  }

  const doHideModal = () => doShowModal()
  const isCovered = computed(() => showmodal.value === 'commentPanel' || showmodal.value === 'shareVideo')
  const stage = computed(() => isCovered.value ? { height: `${rest.value}px` } : undefined)
  const sheet = computed(() => ({ height: `calc(100% - ${rest.value}px)` }))

  return { showmodal, doShowModal, doHideModal, isCovered, stage, sheet }
}
