import { defineAsyncComponent, shallowReactive, type Component } from 'vue'
import { openOverlay } from './overlays'
import { ignoreSecondTap } from './secondTap'

interface ToastOptions {
  text: string
  icon?: 'success' | 'loading' | 'none'
  duration?: number
  /** tells what has become of something that the member did */
  isResult?: boolean
}

export interface ModalOptions {
  title?: string
  /** The text below the title; of an editable modal the text to start from. */
  content?: string
  confirmText?: string
  cancelText?: string
  showCancel?: boolean
  /** the confirmed action can't be undone */
  danger?: boolean
  editable?: boolean
  placeholder?: string
  maxlength?: number
}

interface ModalResult {
  confirmed: boolean
  /** The text of an editable modal. */
  text: string
}

interface Modal extends ModalOptions {
  settle: (result: ModalResult) => void
}

interface SheetOptions {
  title?: string
  /** the offered actions can't be undone */
  danger?: boolean
}

interface Sheet extends SheetOptions {
  items: string[]
  settle: (index?: number) => void
}

/** A long-press action that was chosen, and the index of its picture. */
export interface PreviewChoice {
  action: number
  index: number
}

interface Surface {
  id: number
  load: () => Promise<{ default: Component }>
  component: Component
  props: object
  close: (result?: unknown) => void
}

/** The state that `UiHost.vue` renders. */
export const ui = shallowReactive({
  toast: undefined as ToastOptions | undefined,
  mask: undefined as string | undefined,
  modal: undefined as Modal | undefined,
  sheet: undefined as Sheet | undefined,
  surfaces: [] as Surface[],
})

let surfaceCount = 0
let toastTimer: ReturnType<typeof setTimeout> | undefined
/** What has become of the member's last action, until they do something else. */
let result: ToastOptions | undefined

/** A new toast replaces the previous one. */
export function showToast(options: ToastOptions): void {
  clearTimeout(toastTimer)
  ui.toast = options
  result = options.isResult ? options : undefined
  toastTimer = setTimeout(hideToast, options.duration ?? 1500)
}

export function hideToast(): void {
  clearTimeout(toastTimer)
  ui.toast = undefined
}

/**
 * To be called when a request starts. If it only follows from a result, like a reload after a success, the returned
 * function is true as long as the result is shown, which the request's failure must not replace.
 */
export function followResult(): () => boolean {
  const followed = result
  return () => followed !== undefined && ui.toast === followed
}

/** Whatever the member does now has its own result. */
export function endResult(): void {
  result = undefined
}

/** Covers the page against touches until `hideMask`. Another call changes the text. */
export function showMask(text: string): void {
  ui.mask = text
}

export function hideMask(): void {
  ui.mask = undefined
}

/** ms between two modals, in which the first fades out */
const MODAL_PAUSE = 300
const waiting: (() => void)[] = []
let modalBusy = false

function nextModal() {
  const present = waiting.shift()
  modalBusy = present !== undefined
  present?.()
}

/** Modals are shown one after the other. */
export function showModal(options: ModalOptions): Promise<ModalResult> {
  return new Promise((resolve) => {
    waiting.push(() => {
      const closed = openOverlay(() => {
        if (options.showCancel !== false)
          modal.settle({ confirmed: false, text: '' })
      })
      const modal: Modal = {
        ...options,
        settle(result) {
          if (ui.modal !== modal)
            return
          closed()
          // It would land on whatever lies under the modal, or confirm the next one.
          if (result.confirmed)
            ignoreSecondTap('[role=dialog] *')
          ui.modal = undefined
          setTimeout(nextModal, MODAL_PAUSE)
          resolve(result)
        },
      }
      ui.modal = modal
    })
    if (!modalBusy)
      nextModal()
  })
}

/** The index of the chosen item; a newer sheet cancels the one that is open. */
export function showActionSheet(items: string[], options: SheetOptions = {}): Promise<number | undefined> {
  ui.sheet?.settle()
  return new Promise((resolve) => {
    const closed = openOverlay(() => sheet.settle())
    const sheet: Sheet = {
      ...options,
      items,
      settle(index) {
        closed()
        if (ui.sheet === sheet)
          ui.sheet = undefined
        resolve(index)
      },
    }
    ui.sheet = sheet
  })
}

/**
 * Opens a component as a screen or sheet above the pages. Its event "close" closes it and may carry the result. A
 * second call with the same `load` replaces the open one.
 */
export function openSurface<Result = void>(load: Surface['load'], props: object = {}): Promise<Result | undefined> {
  ui.surfaces.find(open => open.load === load)?.close()
  return new Promise((resolve, reject) => {
    const closed = openOverlay(() => surface.close())
    function remove() {
      closed()
      ui.surfaces = ui.surfaces.filter(open => open !== surface)
    }
    const surface: Surface = {
      id: ++surfaceCount,
      load,
      component: defineAsyncComponent(() => load().then(file => file.default).catch((error) => {
        remove()
        showToast({ text: '加载失败，请重试' })
        reject(error)
        throw error
      })),
      props,
      close(result) {
        remove()
        resolve(result as Result)
      },
    }
    ui.surfaces = [...ui.surfaces, surface]
  })
}

/** Cancels everything above the pages except for modals. */
export function closeSurfaces(): void {
  ui.surfaces.forEach(surface => surface.close())
  ui.sheet?.settle()
}

const imageViewer = () => import('./ImageViewer.vue')
const videoViewer = () => import('./VideoViewer.vue')

/** Full-screen pictures; choosing a long-press action closes them and gives the choice. */
export function previewImages(urls: string[], start = 0, longPressActions: string[] = []): Promise<PreviewChoice | undefined> {
  return openSurface<PreviewChoice>(imageViewer, { urls, start, actions: longPressActions }).catch(() => undefined)
}

/** A full-screen video, which starts at once. */
export async function previewVideo(url: string, poster?: string): Promise<void> {
  await openSurface(videoViewer, { url, poster }).catch(() => {})
}
