import { computed, ref, shallowRef } from 'vue'
import { useLatestRequest } from '@/composables/useLatestRequest'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { pendingConversationContext } from '@/core/pendingConversations'
import type { ServerReply } from '@/core/reply.dto'
import { storage } from '@/platform/storage'
import {
  type GlobalFansEnvelope,
  globalFansEnvelopeMatchesIdentity,
  type GlobalFansIdentity,
  globalFansIdentityMatches,
  globalFansSyncMode,
  normalizeGlobalFansSnapshot,
  readGlobalFansCache,
  reconcileGlobalFansDelta,
  writeGlobalFansCache,
} from './globalFans/cache'
import type { GlobalFansDelta, GlobalFansMode, GlobalFansRow, GlobalFansSnapshot } from './globalFans/globalFans.dto'

const belongsTo = (envelope: GlobalFansEnvelope | undefined, { uniacid, uid }: GlobalFansIdentity) => globalFansEnvelopeMatchesIdentity(envelope, uniacid, uid)

/** The fans with the widest reach: shows the stored list at once, then applies the changes since. */
export function useGlobalFans() {
  const envelope = shallowRef<GlobalFansEnvelope>()
  /** why no list can be shown */
  const loadError = ref('')
  /** The list may be outdated. */
  const globalFansStale = ref(false)
  let globalFansSyncing = false
  const requests = useLatestRequest()

  /** Shows the stored list of the current member. */
  function restoreGlobalFansCache() {
    const identity = pendingConversationContext()
    if (!belongsTo(envelope.value, identity))
      envelope.value = readGlobalFansCache(storage, identity.uniacid, identity.uid)
  }

  /** Ignores the reply to the current request. */
  function cancel() {
    requests.cancel()
    globalFansSyncing = false
  }

  function keep(arrived: GlobalFansEnvelope) {
    envelope.value = arrived
    writeGlobalFansCache(storage, arrived)
  }

  /** Loads the changes, or with `force` the whole list. Only one request runs at a time, unless forced. */
  async function loadGlobalFans(force = false): Promise<void> {
    const identity = pendingConversationContext()
    if (!belongsTo(envelope.value, identity)) {
      cancel()
      restoreGlobalFansCache()
    }
    if (globalFansSyncing && !force)
      return
    const isLatest = requests.begin()
    globalFansSyncing = true
    globalFansStale.value = false
    loadError.value = ''
    const failureText = identity.uid ? await sync(globalFansSyncMode(envelope.value, force), isLatest, identity) : '请先登录后重试'
    if (!isLatest())
      return
    globalFansSyncing = false
    if (!globalFansIdentityMatches(identity, pendingConversationContext()) && identity.uid)
      return loadGlobalFans()
    globalFansStale.value = Boolean(failureText && envelope.value)
    loadError.value = envelope.value ? '' : failureText
  }

  /** Loads and stores the list. Returns the error to show, empty on success. */
  async function sync(mode: GlobalFansMode, isLatest: () => boolean, identity: GlobalFansIdentity): Promise<string> {
    const { uniacid, uid } = identity
    try {
      const request = { sync_mode: mode, sync_version: 1, ...mode === 'delta' && { sync_token: envelope.value?.token } }
      const reply = mode === 'delta'
        ? await core.post<GlobalFansDelta | ServerReply>('follow/globalFans', request, { quiet: true })
        : await core.post<GlobalFansSnapshot | ServerReply>('follow/globalFans', request, { quiet: true })
      if (!isLatest() || !globalFansIdentityMatches(identity, pendingConversationContext()))
        return ''
      if (core.isServerReply(reply))
        return String(reply.message || '列表加载失败，请稍后重试')
      const outcome = mode === 'delta' ? reconcileGlobalFansDelta(envelope.value, reply, uniacid, uid) : normalizeGlobalFansSnapshot(reply, uniacid, uid)
      if (!outcome.snapshotRequired)
        keep(outcome.envelope)
      else if (mode === 'delta')
        return await sync('snapshot', isLatest, identity)
      else
        return '列表数据异常，请重新加载'
      return ''
    }
    catch (error) {
      if (!(error instanceof CallFailed))
        console.error('The list of global fans could not be updated:', error)
      return '网络异常，请重新加载'
    }
  }

  /** Updates a row after the member has changed it. */
  function updateGlobalFansCachedRow(uid: number, patch: Partial<GlobalFansRow>) {
    const current = envelope.value
    if (!current?.rows.some(row => row.uid === uid))
      return
    // Without a token, the server sends the whole list. With one, it would omit a row that was changed back elsewhere.
    keep({ ...current, rows: current.rows.map(row => row.uid === uid ? { ...row, ...patch } : row), token: '', saved_at: Date.now() })
    // A reply that is on its way doesn't include the change yet.
    if (globalFansSyncing)
      void loadGlobalFans(true)
  }

  return {
    rows: computed(() => envelope.value?.rows ?? []),
    count: computed(() => envelope.value?.count),
    loaded: computed(() => Boolean(envelope.value || loadError.value)),
    loadError,
    globalFansStale,
    restoreGlobalFansCache,
    loadGlobalFans,
    updateGlobalFansCachedRow,
    cancel,
  }
}
