import { core } from '@/core'
import { emit } from '@/platform/events'
import type { CardView } from './rows'

/** Opens the private chat, or goes back to it when the card lies on top of it. */
export function doChat({ card: { member, group }, fromDialog }: CardView) {
  if (fromDialog && !group.id) {
    core.back()
    return
  }
  // What a group's manager and its members write each other is marked so.
  const exkey = group.id && (group.ismanager || member.ismanager) ? `gm${group.id}` : ''
  core.navito('dialog/index', { cid: member.uid, type: 'normal', exkey })
}

/** Mentions the member in the group chat under the card. */
export function doAtUser({ card: { member: { uid, nickname } } }: CardView) {
  emit('DialogPageEmit', { action: 'atUser', data: { uid, nickname } })
}
