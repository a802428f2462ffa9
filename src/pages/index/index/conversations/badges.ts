import { core } from '@/core'
import { emit } from '@/platform/events'
import type { DialogRow } from '@/shared/chat'
import { useRootStore } from '@/store/root'
import type { HomeRecord } from './conversations.dto'

/** Muted conversations don't count. Friend requests count if the contacts are part of the same tab. */
function unreadTotal(rows: DialogRow[], { newfriends, switchs }: HomeRecord): number {
  const unread = rows.reduce((sum, row) => row.muted ? sum : sum + row.noread, 0)
  return unread + (switchs.mergeContact ? newfriends : 0)
}

/** Updates the badges of the app icon and the tabs. */
export function publishBadges(rows: DialogRow[], record: HomeRecord): void {
  const total = unreadTotal(rows, record)
  const { client } = core.system
  useRootStore().setnewmsg(total)
  emit('setFootNavBadge', { id: 'dialogs', badge: false, badgeNum: total })
  emit('setFootNavBadge', { id: 'contacts', badge: false, badgeNum: record.newfriends })
  emit('setFootNavBadge', {
    id: 'mine',
    badge: client.upgrade && client.version === core.version,
    badgeNum: record.groupapplys,
  })
}
