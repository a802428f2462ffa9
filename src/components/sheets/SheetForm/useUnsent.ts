import { ref, watch } from 'vue'
import { core } from '@/core'
import { failureNotice, leaveForm } from '@/core/leftForms'
import { endErrands, onClose, usePage } from '@/platform/pages'

interface Panel {
  show: boolean
  title: string
  busy?: boolean
  input?: object
  subject?: unknown
  isKept?: boolean
}

/** What couldn't be sent after the member had closed its panel. */
const unsent = new Map<string, object>()

/** Keeps the input of a panel that is closed while it is being sent, and gives it back after a failure. */
export function useUnsent(panel: () => Panel) {
  const { page } = usePage()
  /** The panel shows input that has failed to be sent. */
  const isBack = ref(false)
  let isLeft = false

  const keyOf = () => JSON.stringify([core.userinfo.uid, page.path, page.query, panel().title, panel().subject])
  const isKept = () => Boolean(panel().isKept || panel().input)

  /** To be called when the member closes the panel although it is being sent. */
  function leave() {
    // The closed panel may no longer have them.
    const [key, input, isBackLater] = [keyOf(), panel().input && { ...panel().input }, isKept()]
    isLeft = true
    leaveForm(page.id, panel().title)
    watch(() => panel().busy, () => setTimeout(() => {
      isLeft = false
      const notice = failureNotice(page.id, undefined, isBackLater)
      if (notice !== undefined && input)
        unsent.set(key, input)
      if (notice)
        core.toast(notice, undefined, 'error')
      endErrands()
    }), { once: true })
  }

  // Only then is the answer noticed if the page is closed as well.
  onClose(() => isLeft ? { isOpen: () => isLeft, mayReturn: () => false } : undefined)

  watch(() => panel().show, (isShown) => {
    const key = keyOf()
    const input = isShown ? unsent.get(key) : undefined
    isBack.value = input !== undefined
    if (!input)
      return
    unsent.delete(key)
    Object.assign(panel().input!, input)
  })

  return { isKept, isBack, leave }
}
