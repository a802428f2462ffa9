import { shareInTabs, storage } from '@/platform/storage'
import { type ChatMessage, type RecallMode, kinds } from '@/shared/chat'
import { isRecalled } from '@/shared/chat/forwardRules'
import { emitInTabs } from './browserTabs'
import { cacheKey, cachereadsync, cacheremove, cacheset, cachesetsync } from './cache'
import { deleteFromOutbox, outboxOf } from './outbox'
import { keepOnReload } from './persistentKeys'
import { state } from './state'
import { homeSnapshotKey } from './storageKeys'

/**
 * The phone's copy of the newest messages of a conversation. It is shown until the server has answered, and may be
 * thrown away at any time: what only this phone knows is in the outbox, the draft, and the marks of a cleared chat
 * and of played voices.
 */
export interface ConversationCache {
  /** id of the last message, 0 when there is none */
  lastid: number
  firstid: number
  /** oldest first */
  message: ChatMessage[]
  title: string
  /** the safety reminder has been shown in this conversation */
  hasRemain: boolean
  /** the routes that the conversation works with */
  postApi: Record<string, string> | string
}

/** Each start reads all copies. */
export const MAX_COPIES = 50

/** The last message that the member has cleared from a conversation, on this phone only. */
export interface ClearedMark {
  id: number
  /** seconds */
  addtime: number
}

declare module '@/platform/events' {
  interface AppEvents {
    /** The history of a conversation was emptied on this phone. */
    ClearMessages: { type: string, chatid: number | string }
    /** The member has recalled a message, or deleted it if there is no `mode`. `key`: of the conversation */
    ChatMessageCancelled: { key: string, id: ChatMessage['id'], mode?: RecallMode }
  }
}

/* All keys are separate for each member. */

export function conversationCacheKey(type: string, cid: number | string) {
  return `${type}_${cid}_${state.userinfo.uid}`
}

/** The storage key of an unsent text. */
export function draftKey(type: string, cid: number | string) {
  return `MessageTemp${type}${cid}_${state.userinfo.uid}`
}

const isCopy = (key: string) => /^(?:normal|group)_\d+_\d+_/.test(key)
const recentKey = () => `recentcopies_${state.userinfo.uid}`

/** The keys of the copies, the most recent first. Those of earlier versions are in the order of the conversation list. */
function recentCopies(): string[] {
  const listed = storage.get<{ dialogs?: { type: string, cid: number }[] }>(homeSnapshotKey(state.userinfo.uid))?.dialogs ?? []
  const known = cachereadsync<string[]>(recentKey()) ?? listed.map(({ type, cid }) => cacheKey(conversationCacheKey(type, cid)))
  const copies = new Set(storage.keys().filter(isCopy))
  return [...new Set([...known, ...copies])].filter(key => copies.has(key))
}

/** Keeps a copy of an open conversation, instead of the oldest one if there are too many. */
export function keepCopy(type: string, cid: number, copy: ConversationCache) {
  const key = conversationCacheKey(type, cid)
  void cacheset(key, copy)
  const own = cacheKey(key)
  if (cachereadsync<string[]>(recentKey(), [])[0] === own)
    return
  const recent = [...new Set([own, ...recentCopies()])]
  recent.splice(MAX_COPIES).forEach(storage.remove)
  cachesetsync(recentKey(), recent)
}

const clearedKey = (type: string, cid: number) => `cleared_${conversationCacheKey(type, cid)}`

/** Changes the rows of a copy, if there is one. */
export function changeCachedRows(type: string, cid: number, change: (rows: ChatMessage[]) => ChatMessage[]) {
  const key = conversationCacheKey(type, cid)
  const cache = cachereadsync<ConversationCache>(key)
  if (!cache?.message)
    return
  const message = change(cache.message)
  cachesetsync(key, { ...cache, message, lastid: Math.max(cache.lastid, ...message.map(({ id }) => Number(id) || 0)) })
}

/** The rows after the server has told that a message was recalled; `line` is shown in its place. */
export function withRecalled(rows: ChatMessage[], mid: unknown, line = ''): ChatMessage[] {
  return rows.map(row => String(row.id) === String(mid) && !isRecalled(row)
    ? { ...row, highmode: kinds.system, message: line, quote: '', special: { type: 'revoked_by_admin', value: '' } }
    : row)
}

export const clearedMark = (type: string, cid: number) => cachereadsync<ClearedMark>(clearedKey(type, cid), { id: 0, addtime: 0 })

/** Notes that the member has cleared a conversation as far as it is known here. */
export function markCleared(type: string, cid: number, { lastid, message }: Pick<ConversationCache, 'lastid' | 'message'>) {
  const addtime = message.findLast(({ id }) => Number(id))?.addtime ?? 0
  if (lastid > clearedMark(type, cid).id)
    cachesetsync(clearedKey(type, cid), { id: lastid, addtime } satisfies ClearedMark)
}

/** Of older ones the server's word holds. */
const MAX_PLAYED_VOICES = 500
const playedKey = (type: string, cid: number) => `played_${conversationCacheKey(type, cid)}`

/** The ids of the voice messages that were played here. The server only learns of those that were played to their end. */
export const playedVoices = (type: string, cid: number) => cachereadsync<number[]>(playedKey(type, cid), [])

export function markPlayed(type: string, cid: number, id: number) {
  cachesetsync(playedKey(type, cid), [...new Set([...playedVoices(type, cid), id])].slice(-MAX_PLAYED_VOICES))
}

/** Messages that are still on their way stay. */
function deleteFailed(type: string, cid: number) {
  return Promise.all(outboxOf({ type, cid }).filter(({ failed }) => failed).map(({ id }) => deleteFromOutbox(id)))
}

/**
 * Clears the conversation on this phone, also in open chat pages. The server keeps the history, which isn't shown here
 * again.
 */
export async function clearConversation(type: string, cid: number) {
  const cache = cachereadsync<ConversationCache>(conversationCacheKey(type, cid))
  if (cache?.message)
    markCleared(type, cid, cache)
  changeCachedRows(type, cid, () => [])
  emitInTabs('ClearMessages', { type, chatid: cid })
  await deleteFailed(type, cid)
}

/** Forgets a conversation that the member has deleted or left. */
export function dropConversation(type: string, cid: number) {
  cacheremove(conversationCacheKey(type, cid))
  void deleteFailed(type, cid)
}

const isOnlyHere = (key: string) => /^(?:MessageTemp[a-z_]+\d+|(?:cleared|played)_[a-z]+_\d+)_\d+_/.test(key)

keepOnReload(isOnlyHere)
shareInTabs(key => isOnlyHere(key) || isCopy(key) || key.startsWith('recentcopies_'))
