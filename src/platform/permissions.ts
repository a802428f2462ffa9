export type PermissionKind = 'album' | 'camera' | 'location' | 'microphone'
type Authorization = 'authorized' | 'denied' | 'not determined'

const permissionNames = { camera: 'camera', location: 'geolocation', microphone: 'microphone' }

/** Undefined where the browser can't query this permission. Android's web views and iOS 15 can query none. */
async function query(name: string): Promise<PermissionState | undefined> {
  // eslint-disable-next-line compat/compat -- used only where it exists
  return navigator.permissions?.query({ name: name as PermissionName }).then(({ state }) => state, () => undefined)
}

/** Web views have no notifications, and iPhones only for an app on the home screen. */
// eslint-disable-next-line compat/compat -- used only where it exists
const notifications = () => globalThis.Notification as typeof Notification | undefined

async function authorization(kind: keyof typeof permissionNames): Promise<Authorization> {
  const state = await query(permissionNames[kind])
  return state === 'granted' ? 'authorized' : state === 'denied' ? 'denied' : 'not determined'
}

async function notificationAuthorization(): Promise<Authorization> {
  // `Notification.permission` blocks the main thread until the browser has looked it up, so it is only the fallback.
  const state = await query('notifications') ?? notifications()?.permission
  return state === 'granted' ? 'authorized' : state === 'prompt' || state === 'default' ? 'not determined' : 'denied'
}

/** What the member has allowed the app. Pictures are picked through the browser, which needs no permission. */
export async function appAuthorizations() {
  const [camera, location, microphone, notification] = await Promise.all([
    authorization('camera'),
    authorization('location'),
    authorization('microphone'),
    notificationAuthorization(),
  ])
  return {
    albumAuthorized: 'authorized' as Authorization,
    cameraAuthorized: camera,
    locationAuthorized: location,
    locationAccuracy: location === 'authorized' ? 'full' : 'unsupported',
    microphoneAuthorized: microphone,
    notificationAuthorized: notification,
  }
}

/**
 * Opens the permission settings. A browser has none and can only ask for notifications; false when it has been asked
 * already.
 */
export async function openAppSettings(): Promise<boolean> {
  if (notifications()?.permission !== 'default')
    return false
  await notifications()?.requestPermission()
  return true
}

type RequestHandler = (kind: PermissionKind | '') => void

const handlers = new Set<RequestHandler>()

/** Called with the permission that the phone is about to ask for, and with "" afterwards. */
export function onPermissionRequest(fn: RequestHandler): () => void {
  handlers.add(fn)
  return () => handlers.delete(fn)
}

function announce(kind: PermissionKind | '') {
  for (const fn of [...handlers])
    fn(kind)
}

/** Wraps every call that can make the phone ask for a permission, and notifies the `onPermissionRequest` handlers. */
export async function withPermission<T>(kind: keyof typeof permissionNames, use: () => Promise<T>): Promise<T> {
  if (await authorization(kind) !== 'not determined')
    return use()
  announce(kind)
  try {
    return await use()
  }
  finally {
    announce('')
  }
}
