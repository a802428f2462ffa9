import type { ObjectDirective } from 'vue'
import { noteTap } from './slowTap'

type Handler = (event: PointerEvent) => void

const PRESS_TIME = 500
const MAX_MOVE = 10

const handlers = new WeakMap<HTMLElement, Handler>()
const removals = new WeakMap<HTMLElement, () => void>()
/** Events that an inner element with a long press has handled. */
const handled = new WeakSet<Event>()

/** Suppresses the click that follows when the finger is released. It would hit whatever the long press has opened. */
export function suppressNextClick() {
  const suppress = (click: Event) => {
    click.preventDefault()
    click.stopPropagation()
  }
  window.addEventListener('click', suppress, { capture: true, once: true })
  const released = () => {
    window.removeEventListener('pointerup', released, true)
    window.removeEventListener('pointercancel', released, true)
    setTimeout(() => window.removeEventListener('click', suppress, true), 50)
  }
  window.addEventListener('pointerup', released, true)
  window.addEventListener('pointercancel', released, true)
}

function watchPress(element: HTMLElement) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let start: PointerEvent | undefined

  function cancel() {
    clearTimeout(timer)
    start = undefined
  }

  function down(event: PointerEvent) {
    cancel()
    if (handled.has(event) || event.button !== 0 || !event.isPrimary)
      return
    handled.add(event)
    start = event
    timer = setTimeout(() => {
      suppressNextClick()
      noteTap(event)
      handlers.get(element)?.(event)
    }, PRESS_TIME)
  }

  function move(event: PointerEvent) {
    if (start && Math.hypot(event.clientX - start.clientX, event.clientY - start.clientY) > MAX_MOVE)
      cancel()
  }

  /** The phone's context menu for links, pictures and texts would interrupt the press. */
  function menu(event: Event) {
    if (start && start.pointerType !== 'mouse')
      event.preventDefault()
  }

  const listeners = { pointerdown: down, pointermove: move, pointerup: cancel, pointerleave: cancel, pointercancel: cancel, contextmenu: menu }
  for (const [name, listener] of Object.entries(listeners))
    element.addEventListener(name, listener as EventListener)
  return () => {
    cancel()
    for (const [name, listener] of Object.entries(listeners))
      element.removeEventListener(name, listener as EventListener)
  }
}

/** `v-longpress="handler"`: half a second with a finger or the mouse. */
export const vLongpress: ObjectDirective<HTMLElement, Handler | undefined> = {
  mounted(element, { value }) {
    if (value)
      handlers.set(element, value)
    // On touch screens, holding a text would select it instead.
    if (window.matchMedia?.('(pointer: coarse)').matches) {
      element.style.setProperty('-webkit-user-select', 'none')
      element.style.setProperty('user-select', 'none')
    }
    element.style.setProperty('-webkit-touch-callout', 'none')
    removals.set(element, watchPress(element))
  },
  updated(element, { value }) {
    if (value)
      handlers.set(element, value)
    else
      handlers.delete(element)
  },
  unmounted: element => removals.get(element)?.(),
}
