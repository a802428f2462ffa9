import { core } from '@/core'
import { storage } from '@/platform/storage'
import { qamsocket } from '@/qamsocket'
import { mutedIdsKey } from '@/qamsocket/client'
import { type DialogRow, conversationKey } from '@/shared/chat'
import { findRow } from './rows'

/** Stores the muted conversations, so that the socket client also stays silent for them right after the next start. */
function store(keys: string[]) {
  qamsocket.mutedIds = keys
  storage.set(mutedIdsKey(core.userinfo.uid), keys)
}

export function keepMutedKey(key: string, muted: number): void {
  const others = qamsocket.mutedIds.filter(other => other !== key)
  store(muted ? [...others, key] : others)
}

/** Conversations that aren't in the list stay muted. */
export function keepMutedRows(rows: DialogRow[]): void {
  const muted = new Set(rows.filter(row => row.muted).map(conversationKey))
  const unlisted = qamsocket.mutedIds.filter(key => !muted.has(key) && !findRow(rows, key))
  store([...unlisted, ...muted])
}
