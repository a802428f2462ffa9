/*
 * Keeps the first rows of the list together with the home page's main data in the phone's storage,
 * under a key for each member. Rows get their display texts before they are reduced to a fixed set
 * of fields, and a snapshot that can't be saved is tried once more with fewer rows. Unread counts
 * are stored without pending messages, which the list adds again after a restart.
 */
import { homeSnapshotKey } from '@/core/storageKeys'
import { storage } from '@/platform/storage'
import { type DialogRow, isNotice } from '@/shared/chat'
import { readEach } from '@/utils/readEach'
import type { HomeRecord } from './conversations.dto'
import { shownRow } from './rows'
import type { DialogsSnapshot } from './types'

const MAX_ROWS = 200
/** characters of a stored preview */
const PREVIEW_LENGTH = 80

/**
 * Expects a row that has been through `shownRow`: a card's JSON cut to 80 characters could no
 * longer be parsed. With 3 unread messages of which 1 is pending, it stores 2.
 */
function compactRow(row: DialogRow): DialogRow {
  return {
    type: row.type || '',
    cid: row.cid || 0,
    title: row.title || '',
    url: row.url || '',
    avatar: row.avatar || '',
    tags: row.tags || '',
    nicknametext: row.nicknametext || '',
    datetime: row.datetime || '',
    message: (row.message || '').slice(0, PREVIEW_LENGTH),
    messagePreviewRed: row.messagePreviewRed ?? false,
    muted: row.muted ? 1 : 0,
    // Without pending messages, which are stored separately and added again.
    noread: Math.max(0, row.noread - (row.__pendingConversation?.unreadDelta ?? 0)),
    istop: row.istop,
    is_operator: row.is_operator,
    is_s: row.is_s,
    isDraft: row.isDraft ?? false,
    addtime: row.addtime || 0,
    dateline: row.dateline || 0,
  }
}

export function buildSnapshot<T extends HomeRecord>(record: T, rows: DialogRow[]): DialogsSnapshot<T> {
  // The limit applies before the filter, so fewer than 200 rows may remain. A row without an id is
  // kept if it is a notice.
  const dialogs = readEach(rows.slice(0, MAX_ROWS).filter(row => row.cid || isNotice(row)), row => compactRow(shownRow(row)))
  // The record comes first, so that its fields can't replace the new version, time and rows.
  return { ...record, v: 2, savedAt: Date.now(), dialogs }
}

export function readSnapshot<T extends HomeRecord>(uid: number): DialogsSnapshot<T> | undefined {
  return storage.get<DialogsSnapshot<T>>(homeSnapshotKey(uid))
}

/** If the storage is full, tries again with half of the rows. Returns whether the snapshot was stored. */
export async function storeSnapshot(uid: number, snapshot: DialogsSnapshot): Promise<boolean> {
  const key = homeSnapshotKey(uid)
  // Nine rows become four; a single row stays.
  const half = snapshot.dialogs.slice(0, Math.max(1, Math.floor(snapshot.dialogs.length / 2)))
  const isStored = () => true
  const isFull = () => false
  // Both handlers turn the outcome into a boolean, so a rejected save leads to the second attempt
  // instead of an exception.
  return await storage.save(key, snapshot).then(isStored, isFull)
    || storage.save(key, { ...snapshot, dialogs: half }).then(isStored, isFull)
}
