import { ref, watch } from 'vue'
import { core } from '@/core'
import { hasPendingConversations, pendingConversationContext, reconcilePendingConversations } from '@/core/pendingConversations'
import { useEvent } from '@/platform/events'
import { onHide, onShow, onUnload } from '@/platform/pages'
import type { DialogRow } from '@/shared/chat'
import { readEach } from '@/utils/readEach'
import { isStepDue } from '@/utils/signIn/forcedStep'
import { publishBadges } from './badges'
import type { HomeRecord } from './conversations.dto'
import { keepMutedRows } from './mutedKeys'
import { listedRow } from './rows'
import type { ListHome } from './types'
import { useConfirmation } from './useConfirmation'
import { useLastLines } from './useLastLines'
import { useLiveRows } from './useLiveRows'
import { useRowMenu } from './useRowMenu'
import { useRows } from './useRows'
import { useRowsFetch } from './useRowsFetch'
import { useSnapshot } from './useSnapshot'
import { useUnreadJump } from './useUnreadJump'

/** ms for which fetched rows are fresh */
const FRESH_ON_SHOW = 10_000
const FRESH_ON_RECONNECT = 3000

/**
 * The conversation list of a member's home page. It updates itself on events of the socket, of the chat pages and of its
 * own page. Pass the result to `<ConversationList :conversations="…">`.
 */
export function useConversationList<T extends HomeRecord>(home: ListHome<T>) {
  const list = useRows()
  const { rows } = list
  const fetching = useRowsFetch(list, (fetched) => {
    show(fetched, true)
    snapshot.save()
  })
  const { loading, loaded, failed } = fetching
  const snapshot = useSnapshot(home.data, rows, loaded)
  const { target, jumpToUnread } = useUnreadJump(rows)

  const pending = pendingConversationContext

  function show(next: DialogRow[], authoritative: boolean) {
    const { dialogs } = reconcilePendingConversations(next, pending(), { authoritative, currentDialogs: rows.value })
    list.replace(readEach(dialogs, listedRow))
    keepMutedRows(rows.value)
  }

  /**
   * Shows the stored rows of this member. Returns the main data that was stored with them, which the page shows until
   * the server answers.
   */
  function restore(): T | undefined {
    const kept = snapshot.read()
    if (kept || hasPendingConversations(pending()))
      show(kept?.dialogs ?? [], false)
    return kept
  }

  /** Call after the main data has arrived: stores it and requests the rows. */
  function fetch() {
    snapshot.save()
    return fetching.fetch({ force: false })
  }

  /** Reloads the rows, or the main data if it is still missing. With `tell` the member is told about a failure. */
  async function refresh(tell = false): Promise<void> {
    if (home.inited.value)
      await fetching.fetch({ tell })
    else
      await home.loadMainData()
  }

  function refreshOlder(age: number) {
    if (home.inited.value && fetching.age() >= age)
      refresh()
  }

  /** The rows are outdated. They are reloaded as soon as the list is visible and no request is running. */
  const outdated = ref(false)
  const refreshSoon = () => { outdated.value = true }
  watch(() => outdated.value && home.listShown.value && !loading.value, (due) => {
    if (!due)
      return
    outdated.value = false
    refresh()
  })

  const confirmPending = useConfirmation(list, { fetched: fetching.fetched, isLoading: () => loading.value, refresh, refreshSoon })
  const menu = useRowMenu(list, fetching.isListed, refreshSoon)
  useEvent('DialogListNeedRefresh', refreshSoon)
  useEvent('SRredialog', refreshSoon)
  useLastLines(list, confirmPending.compare)
  useLiveRows(list, home.data, { heard: confirmPending.restart, posted: snapshot.save, doubted: confirmPending.compareAfterReading })

  /** The socket was lost. The server may have delivered to another tab what came meanwhile. */
  let wasAway = false
  useEvent('QamSocketDisconnect', () => { wasAway = true })
  useEvent('QamSocketConnect', () => {
    if (wasAway && (loading.value || fetching.age() < FRESH_ON_RECONNECT))
      confirmPending.compare()
    else
      refreshOlder(FRESH_ON_RECONNECT)
    wasAway = false
  })
  useEvent('NetworkStatusChange', ({ isConnected }) => {
    if (isConnected && !core.networkState)
      refreshOlder(FRESH_ON_RECONNECT)
  })

  onShow(() => {
    confirmPending.restart()
    if (isStepDue())
      refresh()
    else if (home.listShown.value)
      refreshOlder(FRESH_ON_SHOW)
  })

  function pauseUpdates() {
    confirmPending.cancel()
    snapshot.flush()
  }
  onHide(pauseUpdates)
  onUnload(pauseUpdates)

  watch([rows, home.data, () => core.system], () => publishBadges(rows.value, home.data.value), { immediate: true, flush: 'post' })

  return { rows, loading, loaded, failed, menu, target, restore, fetch, refresh, jumpToUnread }
}

export type Conversations = ReturnType<typeof useConversationList>
