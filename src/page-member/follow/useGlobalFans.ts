import { computed, onScopeDispose, ref, shallowRef } from 'vue'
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

const isHeldFor = (envelope: GlobalFansEnvelope | undefined, { uniacid, uid }: GlobalFansIdentity) => globalFansEnvelopeMatchesIdentity(envelope, uniacid, uid)

/** The fans with the widest reach: at once as the phone has kept them, then with what has changed since. */
export function useGlobalFans() {
  const envelope = shallowRef<GlobalFansEnvelope>()
  /** why there is no list at all */
  const loadError = ref('')
  /** The list that shows may be an old one. */
  const globalFansStale = ref(false)
  let globalFansSyncing = false
  /** replies to an earlier question than this are late */
  let requestId = 0

  /** Shows what is kept for whoever is signed in now. */
  function restoreGlobalFansCache() {
    const identity = pendingConversationContext()
    if (!isHeldFor(envelope.value, identity))
      envelope.value = readGlobalFansCache(storage, identity.uniacid, identity.uid)
  }

  /** What was asked for is of no interest any more. */
  function leave() {
    requestId++
    globalFansSyncing = false
  }
  onScopeDispose(leave)

  function hold(arrived: GlobalFansEnvelope) {
    envelope.value = arrived
    writeGlobalFansCache(storage, arrived)
  }

  /** Asks the server for what has changed, or for the whole list with `force`. One at a time unless forced. */
  async function loadGlobalFans(force = false): Promise<void> {
    const identity = pendingConversationContext()
    if (!isHeldFor(envelope.value, identity)) {
      leave()
      restoreGlobalFansCache()
    }
    if (globalFansSyncing && !force)
      return
    const mine = ++requestId
    globalFansSyncing = true
    globalFansStale.value = false
    loadError.value = ''
    const trouble = identity.uid ? await sync(globalFansSyncMode(envelope.value, force), mine, identity) : '请先登录后重试'
    if (mine !== requestId)
      return
    globalFansSyncing = false
    if (!globalFansIdentityMatches(identity, pendingConversationContext()) && identity.uid)
      return loadGlobalFans()
    globalFansStale.value = Boolean(trouble && envelope.value)
    loadError.value = envelope.value ? '' : trouble
  }

  /** Gives what went wrong, in words for the member. */
  async function sync(mode: GlobalFansMode, mine: number, identity: GlobalFansIdentity): Promise<string> {
    const { uniacid, uid } = identity
    try {
      const request = { sync_mode: mode, sync_version: 1, ...mode === 'delta' && { sync_token: envelope.value?.token } }
      const reply = mode === 'delta'
        ? await core.post<GlobalFansDelta | ServerReply>('follow/globalFans', request, { quiet: true })
        : await core.post<GlobalFansSnapshot | ServerReply>('follow/globalFans', request, { quiet: true })
      if (mine !== requestId || !globalFansIdentityMatches(identity, pendingConversationContext()))
        return ''
      if (core.isServerReply(reply))
        return String(reply.message || '列表加载失败，请稍后重试')
      const outcome = mode === 'delta' ? reconcileGlobalFansDelta(envelope.value, reply, uniacid, uid) : normalizeGlobalFansSnapshot(reply, uniacid, uid)
      if (!outcome.snapshotRequired)
        hold(outcome.envelope)
      else if (mode === 'delta')
        return await sync('snapshot', mine, identity)
      else
        return '列表数据异常，请重新加载'
      return ''
    }
    catch (error) {
      if (!(error instanceof CallFailed))
        console.error('The list could not be brought up to date:', error)
      return '网络异常，请重新加载'
    }
  }

  /** Shows at once what the member has done to one of them. */
  function updateGlobalFansCachedRow(uid: number, patch: Partial<GlobalFansRow>) {
    const held = envelope.value
    if (!held?.rows.some(row => row.uid === uid))
      return
    // The server compares with what it has sent, so without the token it sends everything: also what was changed back elsewhere.
    hold({ ...held, rows: held.rows.map(row => row.uid === uid ? { ...row, ...patch } : row), token: '', saved_at: Date.now() })
    // A list that is on its way doesn't know of it yet.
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
    leave,
  }
}
