import { ref, watch } from 'vue'
import { core } from '@/core'
import { hasPendingConversations, pendingConversationContext, reconcilePendingConversations } from '@/core/pendingConversations'
import { useEvent } from '@/platform/events'
import { onHide, onShow, onUnload } from '@/platform/pages'
import { publishBadges } from './badges'
import { takeMutedKeys } from './mutedKeys'
import { shownRow } from './rows'
import { rowKey, type DialogRow, type HomeRecord, type ListHome } from './types'
import { useDelay } from './useDelay'
import { bringsRedPacket, useLiveRows } from './useLiveRows'
import { useRowMenu } from './useRowMenu'
import { useRows } from './useRows'
import { isRegistering, useRowsFetch } from './useRowsFetch'
import { useSnapshot } from './useSnapshot'
import { useUnreadJump } from './useUnreadJump'

/** The server's list may show a message a moment after the socket has announced it. */
const confirmDelay = 800
const retryDelay = 5000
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
  const fetching = useRowsFetch(list, { inited: home.inited, show: fetched => show(fetched, true), settled })
  const { loading, loaded, failed } = fetching
  const snapshot = useSnapshot(home.data, rows, () => loaded.value)
  const menu = useRowMenu(list, refresh)
  const { target, jumpToUnread } = useUnreadJump(rows)

  const pending = pendingConversationContext
  const retry = useDelay(refresh, retryDelay)
  const confirmPending = useDelay(() => {
    if (hasPendingConversations(pending()))
      refresh()
  }, confirmDelay)

  function show(next: DialogRow[], authoritative: boolean) {
    const { dialogs } = reconcilePendingConversations(next, pending(), { authoritative, currentDialogs: rows.value })
    rows.value = dialogs.map(row => shownRow(row, list.find(rowKey(row))))
    takeMutedKeys(rows.value)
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
    return fetching.fetch()
  }

  /** The rows, or the main data when that is still missing. `tell` the member of a failure. */
  async function refresh(tell = false): Promise<void> {
    if (home.inited.value)
      await fetching.fetch(true, tell)
    else if (core.userinfo.uid)
      await home.loadMainData()
  }

  function settled(fresh: boolean) {
    retry.cancel()
    if (fresh)
      snapshot.save()
    else if (failed.value)
      retry.restart()
  }

  function refreshOlder(age: number) {
    if (failed.value || (home.inited.value && fetching.age() >= age))
      refresh()
  }

  /** a chat has closed; what it changed is asked for as soon as the rows are looked at */
  const owed = ref(false)
  useEvent('DialogListNeedRefresh', () => { owed.value = true })
  watch(() => owed.value && home.listShown.value && !loading.value, (due) => {
    if (!due)
      return
    owed.value = false
    refresh()
  })

  useLiveRows(list, home.data, {
    heard(event) {
      confirmPending.restart()
      if (bringsRedPacket(event))
        home.redPacketArrived?.()
    },
    posted: snapshot.save,
  })

  let connectedBefore = false
  useEvent('QamSocketConnect', () => {
    if (connectedBefore || failed.value)
      refreshOlder(freshOnReconnect)
    connectedBefore = true
  })
  useEvent('NetworkStatusChange', ({ isConnected }) => {
    if (isConnected && !core.networkState)
      refreshOlder(freshOnReconnect)
  })

  onShow(() => {
    if (!core.userinfo.uid)
      return
    if (hasPendingConversations(pending()))
      confirmPending.restart()
    if (isRegistering() && home.inited.value)
      refresh()
    else if (home.listShown.value)
      refreshOlder(freshOnShow)
  })

  function rest() {
    confirmPending.cancel()
    retry.cancel()
    snapshot.flush()
  }
  onHide(rest)
  onUnload(rest)

  const syncBadges = () => publishBadges(rows.value, home.data.value)
  watch([rows, home.data, () => core.system], syncBadges, { immediate: true, flush: 'post' })

  return { rows, loading, loaded, failed, menu, target, restore, fetch, refresh, jumpToUnread }
}

export type Conversations = ReturnType<typeof useConversationList>
