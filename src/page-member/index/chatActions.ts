import { core } from '@/core'
import { emit } from '@/platform/events'
import type { CardContext } from './rows'

/** Opens the private chat, or goes back to it if the card was opened from there. */
export function doChat({ card: { member, group }, fromDialog }: CardContext) {
  if (fromDialog && !group.id) {
    core.back()
    return
  }
  // Chats between a group's managers and its members carry this key.
  const exkey = group.id && (group.ismanager || member.ismanager) ? `gm${group.id}` : ''
  core.navito('dialog/index', { cid: member.uid, type: 'normal', exkey })
}

/** Mentions the member in the group chat from which the card was opened. */
export function doAtUser({ card: { member: { uid, nickname } } }: CardContext) {
  emit('DialogPageEmit', { action: 'atUser', data: { uid, nickname } })
}
