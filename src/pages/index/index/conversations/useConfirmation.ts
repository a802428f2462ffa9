import { useDelay } from '@/composables/useDelay'
import { MAX_LIST_LAG, hasPendingConversations, pendingConversationContext, takePendingConversations } from '@/core/pendingConversations'
import type { DialogRow } from '@/shared/chat'
import { findRow, settledRow } from './rows'
import type { Rows } from './useRows'

/** ms to wait for the server's list, which may include a message later than the socket */
const CONFIRM_DELAY = 800
/** rows from which a list is too much to download after every burst of messages */
const LONG_LIST = 1000
/** ms after which a long list is compared with the server's */
const LONG_LIST_DELAY = 60_000

interface Source {
  /** the rows of the last fetch */
  fetched: () => DialogRow[]
  isLoading: () => boolean
  refresh: () => void
  /** also if a request is running, whose reply may be too old */
  refreshSoon: () => void
}

/**
 * Lets the server confirm what messages have changed in the list. The server only sends the whole list, so a long one
 * relies on the socket for the conversations that it has, and is fetched once a minute at most for them.
 */
export function useConfirmation(list: Rows, { fetched, isLoading, refresh, refreshSoon }: Source) {
  const afterBurst = useDelay(confirm, CONFIRM_DELAY)
  const later = useDelay(refreshSoon, LONG_LIST_DELAY)
  /** For changes of which only the server knows what the rows are now. */
  const compare = () => fetched().length >= LONG_LIST ? later.ensure() : refreshSoon()
  const afterReading = useDelay(compare, CONFIRM_DELAY)
  const secondLook = useDelay(() => isUnconfirmed() && refresh(), MAX_LIST_LAG)

  const isUnconfirmed = () => hasPendingConversations(pendingConversationContext()) || list.rows.value.some(row => row.__pendingConversation)

  function confirm() {
    if (fetched().length >= LONG_LIST) {
      // The messages are still queued, and not in their rows.
      if (isLoading())
        return afterBurst.restart()
      settleListed()
    }
    if (!isUnconfirmed())
      return
    refresh()
    secondLook.restart()
  }

  /** Left pending until the next fetch, a message that is recalled or deleted meanwhile would hide the server's row. */
  function settleListed() {
    const settled = takePendingConversations(pendingConversationContext(), key => findRow(fetched(), key) !== undefined)
    if (!settled.length)
      return
    list.rows.value = list.rows.value.map((row) => {
      const entry = row.__pendingConversation
      return entry && settled.includes(entry.key) ? settledRow(row, entry) : row
    })
    later.ensure()
  }

  return {
    compare,
    /** Gives the server time to store what was read in another tab. */
    compareAfterReading: afterReading.restart,
    restart() {
      secondLook.cancel()
      afterBurst.restart()
    },
    cancel() {
      secondLook.cancel()
      afterBurst.cancel()
    },
  }
}
