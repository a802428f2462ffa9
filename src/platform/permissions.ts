export type PermissionKind = 'album' | 'camera' | 'location' | 'microphone'
type Authorization = 'authorized' | 'denied' | 'not determined'

const permissionNames = { camera: 'camera', location: 'geolocation', microphone: 'microphone' }

async function authorization(kind: keyof typeof permissionNames): Promise<Authorization> {
  try {
    const { state } = await navigator.permissions.query({ name: permissionNames[kind] as PermissionName })
    return state === 'granted' ? 'authorized' : state === 'denied' ? 'denied' : 'not determined'
  }
  catch {
    // Some browsers don't tell before they are asked for the thing itself.
    return 'not determined'
  }
}

async function notificationAuthorization(): Promise<Authorization> {
  // `Notification.permission` halts the app until the browser has looked it up, so it is only asked where nothing else tells.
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

/** A browser has no such page to open; it can only ask once for notifications. False when there is nothing left to ask. */
export async function openAppSettings(): Promise<boolean> {
  if (globalThis.Notification?.permission !== 'default')
    return false
  await Notification.requestPermission()
  return true
}

type RequestHandler = (kind: PermissionKind | '') => void

const handlers = new Set<RequestHandler>()

/** Hears the kind that the phone is about to ask the member for, and "" when that is over. */
export function onPermissionRequest(fn: RequestHandler): () => void {
  handlers.add(fn)
  return () => handlers.delete(fn)
}

function announce(kind: PermissionKind | '') {
  for (const fn of [...handlers])
    fn(kind)
}

/** Everything that can make the phone ask for a permission runs in here. */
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
