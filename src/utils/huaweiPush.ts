import { type AndroidNotifications, androidNotifications, IMPORTANCE_HIGH } from '@/platform/androidNotifications'
import { storage } from '@/platform/storage'
import type { NotificationRequest } from '@/qamsocket/events'

export const HUAWEI_CHAT_CHANNEL_ID = 'velmora_chat_message'

const LOG_KEY = 'huawei_push_debug_logs'
const MAX_LOG_LINES = 200
/** Notification ids of Android are 32-bit integers. */
const ID_LIMIT = 2_147_483_640n
/** the SDK version of Android 8, the first with notification channels */
const CHANNELS_SDK = 26

/** Logs events without the texts of messages. */
function log(level: 'INFO' | 'WARN', message: string) {
  console[level === 'WARN' ? 'warn' : 'info']('[huaweiPush]', message)
  try {
    const line = `[${new Date().toISOString()}] [${level}] ${message}`
    storage.set(LOG_KEY, [...readHuaweiPushLogs(), line].slice(-MAX_LOG_LINES))
  }
  catch {
    // The log is only for debugging, so a failure doesn't matter.
  }
}

export const readHuaweiPushLogs = () => storage.get<string[]>(LOG_KEY) ?? []

export function isHuaweiLikeDevice(android = androidNotifications()): boolean {
  return /huawei|honor/i.test(`${android?.brand} ${android?.manufacturer}`)
}

let isEnsured = false

/** Creates the channel for chat messages once per start. If the member has lowered its importance, it is created again. */
export function ensureChatNotificationChannel(android: AndroidNotifications | undefined = androidNotifications()) {
  if (!android || isEnsured)
    return
  const { sdk, manager } = android
  try {
    if (!manager)
      log('WARN', 'no notification manager')
    else if (sdk >= CHANNELS_SDK)
      renewChannel(manager)
    isEnsured = true
  }
  catch (error) {
    log('WARN', `no channel: ${String(error)}`)
  }
}

type Manager = NonNullable<AndroidNotifications['manager']>

/** The importance of the channel. If it can't be read, it counts as high, so that the channel stays. */
function importanceOf(manager: Manager): number | undefined {
  try {
    return manager.importanceOf(HUAWEI_CHAT_CHANNEL_ID)
  }
  catch (error) {
    log('WARN', `channel of unknown importance: ${String(error)}`)
    return IMPORTANCE_HIGH
  }
}

function renewChannel(manager: Manager) {
  const importance = importanceOf(manager)
  if (importance !== undefined && importance >= IMPORTANCE_HIGH)
    return
  if (importance !== undefined) {
    log('WARN', `channel of importance ${importance} made anew`)
    manager.deleteChannel(HUAWEI_CHAT_CHANNEL_ID)
  }
  manager.createChannel({
    id: HUAWEI_CHAT_CHANNEL_ID,
    name: '新消息',
    description: '好友与群聊消息提醒',
    importance: IMPORTANCE_HIGH,
    isPublic: true,
    vibrates: true,
    lights: true,
  })
}

export function notificationId(messageID: unknown): number {
  const digits = BigInt(String(messageID).replace(/\D/g, '') || 0)
  return Number((digits || BigInt(Date.now())) % ID_LIMIT)
}

/** Shows a notification for a chat message. False on other phones and after a failure. */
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
    manager?.post({ ...notification, ...sdk >= CHANNELS_SDK && { channelId: HUAWEI_CHAT_CHANNEL_ID } })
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
