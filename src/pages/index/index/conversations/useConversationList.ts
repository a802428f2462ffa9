import { ref, watch } from 'vue'
import { core } from '@/core'
import type { DialogRow } from '@/shared/chat'
import { hasPendingConversations, pendingConversationContext, reconcilePendingConversations } from '@/core/pendingConversations'
import { useEvent } from '@/platform/events'
import { onHide, onShow, onUnload } from '@/platform/pages'
import { isStepDue } from '@/utils/signIn/forcedStep'
import { useDelay } from '@/composables/useDelay'
import { publishBadges } from './badges'
import { keepMutedRows } from './mutedKeys'
import type { HomeRecord } from './conversations.dto'
import { listedRow } from './rows'
import type { ListHome } from './types'
import { useLiveRows } from './useLiveRows'
import { useRowMenu } from './useRowMenu'
import { useRows } from './useRows'
import { useRowsFetch } from './useRowsFetch'
import { useSnapshot } from './useSnapshot'
import { useUnreadJump } from './useUnreadJump'

/** The server's list may show a message a moment after the socket has announced it. */
const confirmDelay = 800
/** Younger rows than these are not asked for again, in milliseconds. */
const freshOnShow = 10_000
const freshOnReconnect = 3000

/**
 * The conversation list of one member's home page. It follows the socket, the chat pages and the page's own
 * show and hide by itself. Hand the result to `<ConversationList :conversations="…">`.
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
  const confirmPending = useDelay(() => {
    if (hasPendingConversations(pending()))
      refresh()
  }, confirmDelay)

  function show(next: DialogRow[], authoritative: boolean) {
    const { dialogs } = reconcilePendingConversations(next, pending(), { authoritative, currentDialogs: rows.value })
    list.replace(dialogs.map(listedRow))
    keepMutedRows(rows.value)
  }

  /**
   * Shows what the phone kept of this member, at once. Returns the main data that was kept with it, for the
   * page to show until the server's arrives.
   */
  function restore(): T | undefined {
    const kept = snapshot.read()
    if (kept || hasPendingConversations(pending()))
      show(kept?.dialogs ?? [], false)
    return kept
  }

  /** After the main data has arrived: stores it and asks for the rows. */
  function fetch() {
    snapshot.save()
    return fetching.fetch({ force: false })
  }

  /** The rows, or the main data when that is still missing. `tell` the member of a failure. */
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

  /** The rows are out of date: asked for as soon as they are looked at and no fetch is under way. */
  const outdated = ref(false)
  const refreshSoon = () => { outdated.value = true }
  watch(() => outdated.value && home.listShown.value && !loading.value, (due) => {
    if (!due)
      return
    outdated.value = false
    refresh()
  })

  const menu = useRowMenu(list, refreshSoon)
  useEvent('DialogListNeedRefresh', refreshSoon)
  useEvent('SRredialog', refreshSoon)
  useLiveRows(list, home.data, { heard: confirmPending.restart, posted: snapshot.save })

  useEvent('QamSocketConnect', () => refreshOlder(freshOnReconnect))
  useEvent('NetworkStatusChange', ({ isConnected }) => {
    if (isConnected && !core.networkState)
      refreshOlder(freshOnReconnect)
  })

  onShow(() => {
    confirmPending.restart()
    if (isStepDue())
      refresh()
    else if (home.listShown.value)
      refreshOlder(freshOnShow)
  })

  function rest() {
    confirmPending.cancel()
    snapshot.flush()
  }
  onHide(rest)
  onUnload(rest)

  watch([rows, home.data, () => core.system], () => publishBadges(rows.value, home.data.value), { immediate: true, flush: 'post' })

  return { rows, loading, loaded, failed, menu, target, restore, fetch, refresh, jumpToUnread }
}

export type Conversations = ReturnType<typeof useConversationList>
