export interface SystemNotice {
  title: string
  body?: string
  icon?: string
  /** a newer notice with the same tag takes the place of the older one */
  tag?: string
  onClick?: () => void
}

/** Shows a notice outside the app; false where the member or the browser doesn't allow it. `openAppSettings` asks. */
export function notify({ title, onClick, ...options }: SystemNotice): boolean {
  if (globalThis.Notification?.permission !== 'granted')
    return false
  try {
    const notice = new Notification(title, options)
    notice.onclick = () => {
      window.focus()
      notice.close()
      onClick?.()
    }
    return true
  }
  catch {
    // Some phones only let a worker do it.
    return false
  }
}
