import { nextTick, ref, watch } from 'vue'
import type { ConversationRecord } from './types'

/** How far up the member scrolls before new messages leave the list where it is, in pixels. */
const historyDistance = 500
/** Older messages are asked for this early, so that the member never waits at the top. */
const headStart = 1200

/**
 * The scrolling list. It is a reversed column (`flex-direction: column-reverse; overflow-anchor: none`) with one
 * child that holds the rows in their order: so it opens at the newest message and older ones push nothing away.
 */
export function useListScroll(chat: ConversationRecord) {
  const scroller = ref<HTMLElement | null>(null)
  /** the message that was jumped to: it is drawn, however far away it is */
  const soughtId = ref<number | string>(0)
  let lastTop = 0
  let climbed = 0

  function followNewest() {
    climbed = 0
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
      climbed += lastTop - scrollTop
    lastTop = scrollTop
    if (climbed >= historyDistance)
      chat.viewHistory = true
  }

  function isNearStart(): boolean {
    const list = scroller.value
    return !!list && list.scrollHeight - list.clientHeight + list.scrollTop < headStart
  }

  /** Shows the newest message; a member who reads history is only moved by `force`. */
  async function GotoLastmsg(force = false) {
    if (chat.viewHistory && !force)
      return
    followNewest()
    await nextTick()
    scroller.value?.scrollTo({ top: 0, behavior: 'instant' })
  }

  async function showMessage(id: number | string) {
    soughtId.value = id
    await nextTick()
    const row = scroller.value?.querySelector(`#message${CSS.escape(String(id))}`)
    row?.scrollIntoView({ block: 'center' })
    // The rows around it get their true height only now that they are in sight.
    requestAnimationFrame(() => requestAnimationFrame(() => row?.scrollIntoView({ block: 'center' })))
  }

  /** The row at the top of what the member sees. */
  function rowInView(list: HTMLElement) {
    const { top } = list.getBoundingClientRect()
    return [...list.querySelectorAll('[id^=message]')].find(row => row.getBoundingClientRect().bottom > top)
  }

  // New rows below would push away what the member reads, and so does a time line that goes when older ones come.
  watch(() => chat.data.messages, async () => {
    const list = scroller.value
    const row = list && chat.viewHistory ? rowInView(list) : undefined
    if (!list || !row)
      return
    const { top } = row.getBoundingClientRect()
    await nextTick()
    if (row.isConnected)
      list.scrollTop += row.getBoundingClientRect().top - top
  })

  return { scroller, soughtId, followScroll, isNearStart, GotoLastmsg, showMessage }
}
