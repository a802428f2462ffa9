import { type AndroidNotifications, androidNotifications, importanceHigh } from '@/platform/androidNotifications'
import { storage } from '@/platform/storage'
import type { NotificationRequest } from '@/qamsocket/events'

export const HUAWEI_CHAT_CHANNEL_ID = 'velmora_chat_message'

const logKey = 'huawei_push_debug_logs'
const mostLines = 200
/** Android numbers notifications with 32 bits. */
const idLimit = 2_147_483_640n
/** Android 8 */
const firstWithChannels = 26

/** Says what happened, never what was written to the member. */
function log(level: 'INFO' | 'WARN', message: string) {
  console[level === 'WARN' ? 'warn' : 'info']('[huaweiPush]', message)
  try {
    const line = `[${new Date().toISOString()}] [${level}] ${message}`
    storage.set(logKey, [...readHuaweiPushLogs(), line].slice(-mostLines))
  }
  catch {
    // It is only there to look for faults.
  }
}

export const readHuaweiPushLogs = () => storage.get<string[]>(logKey) ?? []
export const clearHuaweiPushLogs = () => storage.remove(logKey)

export function isHuaweiLikeDevice(android = androidNotifications()): boolean {
  return /huawei|honor/i.test(`${android?.brand} ${android?.manufacturer}`)
}

let isEnsured = false

/** Makes sure, once in a run, that messages can be heard: a channel that was turned down is made anew. */
export function ensureChatNotificationChannel(android: AndroidNotifications | undefined = androidNotifications()) {
  if (!android || isEnsured)
    return
  const { sdk, manager } = android
  try {
    if (!manager)
      log('WARN', 'no notification manager')
    else if (sdk >= firstWithChannels)
      renewChannel(manager)
    isEnsured = true
  }
  catch (error) {
    log('WARN', `no channel: ${String(error)}`)
  }
}

type Manager = NonNullable<AndroidNotifications['manager']>

/** A channel that doesn't tell is left as it is. */
function importanceOf(manager: Manager): number | undefined {
  try {
    return manager.importanceOf(HUAWEI_CHAT_CHANNEL_ID)
  }
  catch (error) {
    log('WARN', `channel of unknown importance: ${String(error)}`)
    return importanceHigh
  }
}

function renewChannel(manager: Manager) {
  const importance = importanceOf(manager)
  if (importance !== undefined && importance >= importanceHigh)
    return
  if (importance !== undefined) {
    log('WARN', `channel of importance ${importance} made anew`)
    manager.deleteChannel(HUAWEI_CHAT_CHANNEL_ID)
  }
  manager.createChannel({
    id: HUAWEI_CHAT_CHANNEL_ID,
    name: '新消息',
    description: '好友与群聊消息提醒',
    importance: importanceHigh,
    isPublic: true,
    vibrates: true,
    lights: true,
  })
}

export function notificationId(messageID: unknown): number {
  const digits = BigInt(String(messageID).replace(/\D/g, '') || 0)
  return Number((digits || BigInt(Date.now())) % idLimit)
}

/** Puts a chat message among the phone's notifications; false where that isn't this app's business or didn't work. */
export function showIncomingMessageNotification(request: NotificationRequest | undefined, android = androidNotifications()): boolean {
  if (!android)
    return false
  if (!isHuaweiLikeDevice(android) || !request?.content) {
    log('INFO', `message ${request?.messageID} left alone on a phone by ${android.brand}`)
    return false
  }
  ensureChatNotificationChannel(android)
  const { messageID, content: text, extras } = request
  const title = request.title || '新消息'
  const payload = JSON.stringify(extras) ?? ''
  return post(android, { id: notificationId(messageID), title, text, payload }) || pushLocally(android, text, payload, title)
}

function post({ manager, sdk }: AndroidNotifications, notification: { id: number, title: string, text: string, payload: string }): boolean {
  try {
    manager?.post({ ...notification, ...sdk >= firstWithChannels && { channelId: HUAWEI_CHAT_CHANNEL_ID } })
    log('INFO', `notification ${notification.id} ${manager ? 'posted' : 'has no manager'}`)
    return !!manager
  }
  catch (error) {
    log('WARN', `notification ${notification.id} not posted: ${String(error)}`)
    return false
  }
}

function pushLocally({ createLocalPush }: AndroidNotifications, text: string, payload: string, title: string): boolean {
  try {
    createLocalPush?.(text, payload, { title, channelId: HUAWEI_CHAT_CHANNEL_ID })
    if (!createLocalPush)
      log('WARN', 'no push service')
    return !!createLocalPush
  }
  catch (error) {
    log('WARN', `no local message: ${String(error)}`)
    return false
  }
}
