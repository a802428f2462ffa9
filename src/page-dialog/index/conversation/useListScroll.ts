import { type Ref, nextTick, ref, watch } from 'vue'
import type { ChatMessage } from '@/shared/chat'
import type { ConversationRecord } from './types'

/** After scrolling up by so many pixels, the list no longer follows new messages. */
const FOLLOW_DISTANCE = 500
/** So many pixels before the top the next older page is loaded. */
const PRELOAD_DISTANCE = 1200

/**
 * The scroll position of the list. The list is a reversed column (`flex-direction: column-reverse; overflow-anchor: none`)
 * with one child that contains the rows in their normal order. So the list opens at the newest message, and adding
 * older ones doesn't move it.
 */
export function useListScroll(chat: ConversationRecord, rows: Readonly<Ref<ChatMessage[]>>) {
  const scroller = ref<HTMLElement | null>(null)
  /** the message to scroll to; it is rendered even when it is far outside the visible part */
  const targetId = ref<number | string>(0)
  let lastTop = 0
  let scrolledUp = 0

  function followNewest() {
    scrolledUp = 0
    chat.viewHistory = false
  }

  function followScroll() {
    const list = scroller.value
    if (!list)
      return
    // 0 at the newest message, negative above it
    const { scrollTop } = list
    if (scrollTop > -1)
      followNewest()
    else if (scrollTop < lastTop)
      scrolledUp += lastTop - scrollTop
    lastTop = scrollTop
    if (scrolledUp >= FOLLOW_DISTANCE)
      chat.viewHistory = true
  }

  function isNearStart(): boolean {
    const list = scroller.value
    return !!list && list.scrollHeight - list.clientHeight + list.scrollTop < PRELOAD_DISTANCE
  }

  /** Scrolls to the newest message. While the member reads older ones, this only happens with `force`. */
  async function GotoLastmsg(force = false) {
    if (chat.viewHistory && !force)
      return
    followNewest()
    await nextTick()
    scroller.value?.scrollTo({ top: 0, behavior: 'instant' })
  }

  async function showMessage(id: number | string) {
    targetId.value = id
    await nextTick()
    const row = scroller.value?.querySelector(`#message${CSS.escape(String(id))}`)
    row?.scrollIntoView({ block: 'center' })
    // The rows around it have an estimated height until they are rendered.
    requestAnimationFrame(() => requestAnimationFrame(() => row?.scrollIntoView({ block: 'center' })))
  }

  /** The first visible row of the history. An unsent one may stay above pages that are added. */
  function firstVisibleRow(list: HTMLElement) {
    const { top } = list.getBoundingClientRect()
    return [...list.querySelectorAll('[id^=message]:not([id^=messagetemp])')].find(row => row.getBoundingClientRect().bottom > top)
  }

  // Keeps the visible rows in place when rows are added below, or when a time line disappears above.
  watch(rows, async () => {
    const list = scroller.value
    const row = list && chat.viewHistory ? firstVisibleRow(list) : undefined
    if (!list || !row)
      return
    const { top } = row.getBoundingClientRect()
    await nextTick()
    // The row may have been drawn anew, in another block.
    const same = list.querySelector(`#${CSS.escape(row.id)}`)
    if (same)
      list.scrollTop += same.getBoundingClientRect().top - top
  })

  return { scroller, targetId, followScroll, isNearStart, GotoLastmsg, showMessage }
}
