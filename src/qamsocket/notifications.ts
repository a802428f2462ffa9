/*
 * Announces chat messages and friend requests by sound, vibration and an `addNotification` event,
 * following the member's settings. Two flags on `client` are shared between calls: `Playing`,
 * which the notice player sets, and `Vibrating`, which spaces out the vibrations for messages.
 */
import { state } from '@/core/state'
import { vibrate } from '@/platform/device'
import { emit } from '@/platform/events'
import { client } from './client'
import type { NotificationRequest } from './events'
import type { DialogEvent, FriendRequestEvent } from './events.dto'
import { playNotice } from './sounds'

const VIBRATION_PAUSE = 2500

export function vibrateLong() {
  vibrate().catch(() => {})
}

export function requestNotification(request: NotificationRequest) {
  emit('addNotification', state.device === 'ios' ? { ...request, sound: 'sound.caf' } : request)
}

/**
 * Types that aren't listed get "Chat" appended, so `group` becomes `groupChat`.
 */
const notificationModes: Record<string, string> = { normal: 'privateChat', wallet_notice: 'walletNotice' }

/** Announces a message by a sound, or by a vibration while another sound is playing. */
export function announceMessage(event: DialogEvent) {
  const { dialogtype, dialogid } = event
  const wantsSound = state.userset.remind_voice === 1
  const skipsSound = wantsSound && client.Playing
  if (wantsSound && !skipsSound)
    playNotice()

  requestNotification({
    messageID: event.mid,
    title: event.title ?? '',
    content: event.spct ?? '',
    extras: {
      redirect: `/#/pages/dialog/index?cid=${dialogid}&type=${dialogtype}`,
      id: dialogid,
      mode: notificationModes[dialogtype] ?? `${dialogtype}Chat`,
    },
  })

  // A skipped sound vibrates even if `remind_vibrate` is off. During the pause of 2500 ms, further
  // messages still get their notification but no vibration.
  if (client.Vibrating || !(state.userset.remind_vibrate === 1 || skipsSound))
    return
  client.Vibrating = true
  vibrateLong()
  // A timer and not the result of `vibrate`, which may fail: then the phone would never vibrate again.
  setTimeout(() => client.Vibrating = false, VIBRATION_PAUSE)
}

export function announceFriendRequest({ uid, nickname }: FriendRequestEvent) {
  // Vibrates regardless of `remind_vibrate` and of a running pause, and starts no pause itself.
  vibrateLong()
  if (state.userset.remind_voice === 1)
    playNotice()
  requestNotification({
    messageID: uid,
    title: `${nickname}请求添加为好友`,
    content: '有新的好友请求',
    extras: { redirect: '/#/pages/friend/news', id: uid, mode: 'makeFriend' },
  })
}
