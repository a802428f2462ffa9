import { core } from '@/core'
import { storage } from '@/platform/storage'
import { qamsocket } from '@/qamsocket'
import { rowKey, type DialogRow } from './types'

/** The socket client is silent for these conversations, also right after the next start. */
function keep(keys: Set<string>) {
  qamsocket.mutedIds = [...keys]
  storage.set(`velmora_muted_dialogs${core.userinfo.uid}`, qamsocket.mutedIds)
}

export function setMutedKey(key: string, muted: boolean): void {
  const keys = new Set(qamsocket.mutedIds)
  if (muted)
    keys.add(key)
  else
    keys.delete(key)
  keep(keys)
}

/** Conversations that are not in the list keep their state. */
export function takeMutedKeys(rows: DialogRow[]): void {
  const keys = new Set(qamsocket.mutedIds)
  for (const row of rows) {
    if (row.muted)
      keys.add(rowKey(row))
    else
      keys.delete(rowKey(row))
  }
  keep(keys)
}
