import { shell } from './shell'

/** The importance of a channel that makes a sound. The member may lower it in the phone's settings. */
export const IMPORTANCE_HIGH = 4

interface NotificationChannel {
  id: string
  name: string
  description: string
  importance: number
  /** also on the lock screen, in full */
  isPublic: boolean
  vibrates: boolean
  lights: boolean
}

interface AndroidNotification {
  id: number
  /** from Android 8 on */
  channelId?: string
  title: string
  text: string
  /** travels in the notification's extras */
  payload: string
}

/** Android's notifications, provided by a native shell. Tapping one opens the app, and each one alerts. */
export interface AndroidNotifications {
  brand: string
  manufacturer?: string
  /** the API level */
  sdk: number
  /** absent where the phone has no notification manager */
  manager?: {
    importanceOf: (channelId: string) => number | undefined
    createChannel: (channel: NotificationChannel) => void
    deleteChannel: (channelId: string) => void
    post: (notification: AndroidNotification) => void
  }
  /** A message of the push service that never leaves the phone; a tap comes back as a tapped push message. */
  createLocalPush?: (text: string, payload: string, options: { title: string, channelId: string }) => void
}

export const androidNotifications = () => shell().androidNotifications
