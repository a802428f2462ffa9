import { core } from '@/core'
import { storage } from '@/platform/storage'
import { qamsocket } from '@/qamsocket'
import { mutedIdsKey } from '@/qamsocket/client'

/** The socket client is silent for muted conversations, also right after the next start. The others keep their state. */
export function keepMutedKeys(changes: [key: string, muted: number][]): void {
  const keys = new Set(qamsocket.mutedIds)
  for (const [key, muted] of changes) {
    if (muted)
      keys.add(key)
    else
      keys.delete(key)
  }
  qamsocket.mutedIds = [...keys]
  storage.set(mutedIdsKey(core.userinfo.uid), qamsocket.mutedIds)
}
