import { core } from '@/core'
import { type DialogRow, conversationKey } from '@/shared/chat'
import { storage } from '@/platform/storage'
import { qamsocket } from '@/qamsocket'
import { mutedIdsKey } from '@/qamsocket/client'
import { findRow } from './rows'

/** The socket client is silent for muted conversations, also right after the next start. */
function keep(keys: string[]) {
  qamsocket.mutedIds = keys
  storage.set(mutedIdsKey(core.userinfo.uid), keys)
}

export function keepMutedKey(key: string, muted: number): void {
  const others = qamsocket.mutedIds.filter(other => other !== key)
  keep(muted ? [...others, key] : others)
}

/** Conversations that aren't in the list keep their state. */
export function keepMutedRows(rows: DialogRow[]): void {
  const muted = new Set(rows.filter(row => row.muted).map(conversationKey))
  const unlisted = qamsocket.mutedIds.filter(key => !muted.has(key) && !findRow(rows, key))
  keep([...unlisted, ...muted])
}
