export interface LocalNotification {
  title: string
  body: string
  /** Handed to the click handlers. */
  data?: unknown
}

type ClickHandler = (data: unknown) => void

const handlers = new Set<ClickHandler>()

export function onNotificationClick(fn: ClickHandler): () => void {
  handlers.add(fn)
  return () => handlers.delete(fn)
}

/** Browsers want to be asked right after a touch. */
export async function askForNotifications(): Promise<boolean> {
  return 'Notification' in globalThis && await Notification.requestPermission() === 'granted'
}

/** False when the member hasn't allowed notifications, or the browser has none for an open app. */
export function notify({ title, body, data }: LocalNotification): boolean {
  if (globalThis.Notification?.permission !== 'granted')
    return false
  try {
    const notification = new Notification(title, { body })
    notification.onclick = () => {
      window.focus()
      notification.close()
      for (const fn of [...handlers])
        fn(data)
    }
    return true
  }
  catch {
    return false
  }
}
