import { computed, ref } from 'vue'
import { frameRect } from '@/platform/frame'

type PanelName = 'commentPanel' | 'shareVideo' | 'addTag'
/** Without a name it closes the panel that is open. */
export type OpenPanel = (name?: PanelName) => void

const commentShare = 0.65
const shareHeight = 320

/** One panel at a time. The video stays in sight above it. */
export function usePanels() {
  const showmodal = ref<PanelName>()
  /** px that the video keeps; not a part of the page's height, which a keyboard changes */
  const rest = ref(0)

  function doShowModal(name?: PanelName) {
    const { height } = frameRect()
    if (name === 'commentPanel')
      rest.value = Math.round(height * (1 - commentShare))
    else if (name === 'shareVideo')
      rest.value = height - shareHeight
    showmodal.value = name
  }

  const doHideModal = () => doShowModal()
  const isCovered = computed(() => showmodal.value === 'commentPanel' || showmodal.value === 'shareVideo')
  const stage = computed(() => isCovered.value ? { height: `${rest.value}px` } : undefined)
  const sheet = computed(() => ({ height: `calc(100% - ${rest.value}px)` }))

  return { showmodal, doShowModal, doHideModal, isCovered, stage, sheet }
}
