import { shell } from './shell'

/** How loud a channel is; the member may lower it in the phone's settings. */
export const importanceHigh = 4

export interface NotificationChannel {
  id: string
  name: string
  description: string
  importance: number
  /** also on the lock screen, in full */
  isPublic: boolean
  vibrates: boolean
  lights: boolean
}

export interface AndroidNotification {
  id: number
  /** from Android 8 on */
  channelId?: string
  title: string
  text: string
  /** travels in the notification's extras */
  payload: string
}

/** Android's own notifications, from a native shell. A notification opens the app when it is tapped, and alerts each time. */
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
