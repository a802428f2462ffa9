/*
 * Stores the pending conversations of one uniacid and uid as a single record. Reads check the
 * record's version and drop expired entries. Marking, removing and taking entries all read the
 * record, change the result and hand it to writeEntries, which replaces the whole record. A
 * context without valid ids has an empty storage key, so reads give no entries and writes give
 * false, and a storage call that throws ends the same way.
 */
import { storage as appStorage } from '@/platform/storage'
import { conversationKey } from '@/shared/chat'
import { positiveInteger } from '@/shared/positiveInteger'
import { siteConfig } from '@/siteConfig'
import { keepOnReload } from '../persistentKeys'
import { state } from '../state'
import type { PendingConversation } from './types'

/**
 * Forms the storage key and also decides which keys outlive a new configuration. Records stored
 * under another prefix are no longer found.
 */
const KEY_PREFIX = 'velmora_pending_dialogs_v1_'

/**
 * A record with another version counts as empty, so raising the number discards what is stored.
 * The life of an entry runs from its receivedAt.
 */
export const pendingConversationLimits = Object.freeze({ version: 1, maxEntries: 200, ttlMs: 7 * 24 * 3600 * 1000 })

export interface PendingContext {
  uniacid: number
  uid: number
  storage?: Pick<typeof appStorage, 'get' | 'set' | 'remove'>
}

type PendingEntries = Record<string, PendingConversation>

interface PendingRecord {
  version: number
  entries: PendingEntries
}

// Unseen messages exist only on this phone, so a new configuration must not clear them.
keepOnReload(key => key.startsWith(KEY_PREFIX))

/** The storage context of the given member, else of the signed-in one. */
export function pendingConversationContext(uid?: number): PendingContext {
  return { uniacid: siteConfig.uniacid, uid: positiveInteger(uid) || positiveInteger(state.userinfo.uid) }
}

/** Empty for anything but private and group conversations; only those can be pending. */
export function pendingKey(type: unknown, cid: unknown): string {
  const id = positiveInteger(cid)
  // For example, 'normal' with cid 5 gives 'normal5'.
  return id && (type === 'normal' || type === 'group') ? conversationKey({ type, cid: id }) : ''
}

export function pendingConversationStorageKey(context: PendingContext): string {
  const uniacid = positiveInteger(context.uniacid)
  const uid = positiveInteger(context.uid)
  return uniacid && uid ? `${KEY_PREFIX}${uniacid}_${uid}` : ''
}

export function readEntries(context: PendingContext, now = Date.now()): PendingEntries {
  const key = pendingConversationStorageKey(context)
  if (!key)
    return {}
  try {
    const record = (context.storage ?? appStorage).get<PendingRecord>(key)
    // An array would pass as an object, so it is refused explicitly.
    if (record?.version !== pendingConversationLimits.version || !record.entries || Array.isArray(record.entries))
      return {}
    const oldest = now - pendingConversationLimits.ttlMs
    // An entry exactly seven days old is kept. One without receivedAt fails the comparison and is
    // dropped.
    return Object.fromEntries(Object.entries(record.entries)
      .filter(([entryKey, entry]) => entry?.key === entryKey && entry.receivedAt >= oldest))
  }
  catch {
    return {}
  }
}

/** Keeps the newest entries; false when nothing could be written. */
export function writeEntries(context: PendingContext, entries: PendingEntries): boolean {
  const key = pendingConversationStorageKey(context)
  if (!key)
    return false
  // Sorting comes before the cut, so with 201 entries the one received longest ago is lost.
  const newest = Object.entries(entries)
    .sort(([, a], [, b]) => b.receivedAt - a.receivedAt)
    .slice(0, pendingConversationLimits.maxEntries)
  try {
    (context.storage ?? appStorage).set(key, { version: pendingConversationLimits.version, entries: Object.fromEntries(newest) })
    return true
  }
  catch {
    return false
  }
}

export function hasPendingConversations(context: PendingContext): boolean {
  return Object.keys(readEntries(context)).length > 0
}

export function markPendingConversationRead(context: PendingContext, type: string, cid: number | string): boolean {
  const entries = readEntries(context)
  const entry = entries[pendingKey(type, cid)]
  if (!entry)
    return false
  // The next message adds to unreadDelta and so counts from 0 again. The mids stay, so a repeated
  // delivery of a read message is still recognised.
  entry.unreadDelta = 0
  entry.row.noread = 0
  return writeEntries(context, entries)
}

export function removePendingConversationByKey(context: PendingContext, key: string): boolean {
  const { [key]: entry, ...rest } = readEntries(context)
  return entry ? writeEntries(context, rest) : false
}

/** Removes the matching entries and returns their keys; none if the record could not be written. */
export function takePendingConversations(context: PendingContext, matches: (key: string) => boolean): string[] {
  const entries = readEntries(context)
  const keys = Object.keys(entries).filter(matches)
  for (const key of keys)
    delete entries[key]
  // Without a match nothing is written. After a failed write the entries are still stored, so no
  // key is reported as taken.
  return keys.length && writeEntries(context, entries) ? keys : []
}

export function clearPendingConversations(context: PendingContext): boolean {
  const key = pendingConversationStorageKey(context)
  if (!key)
    return false
  try {
    (context.storage ?? appStorage).remove(key)
    return true
  }
  catch {
    return false
  }
}
