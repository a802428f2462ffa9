export type PermissionKind = 'album' | 'camera' | 'location' | 'microphone'
type Authorization = 'authorized' | 'denied' | 'not determined'

const permissionNames = { camera: 'camera', location: 'geolocation', microphone: 'microphone' }

async function authorization(kind: keyof typeof permissionNames): Promise<Authorization> {
  try {
    const { state } = await navigator.permissions.query({ name: permissionNames[kind] as PermissionName })
    return state === 'granted' ? 'authorized' : state === 'denied' ? 'denied' : 'not determined'
  }
  catch {
    // Some browsers can't query this permission.
    return 'not determined'
  }
}

async function notificationAuthorization(): Promise<Authorization> {
  // `Notification.permission` blocks the main thread until the browser has looked it up, so it is only the fallback.
  const permission = await navigator.permissions.query({ name: 'notifications' }).then(
    ({ state }) => state === 'prompt' ? 'default' : state,
    () => globalThis.Notification?.permission,
  )
  return permission === 'granted' ? 'authorized' : permission === 'default' ? 'not determined' : 'denied'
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
  if (globalThis.Notification?.permission !== 'default')
    return false
  await Notification.requestPermission()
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
