import { storage } from '@/platform/storage'

const DEVICE_ID_KEY = 'signin_device_id'

/** The id of this phone for the server, which limits the number of paid videos per phone and day. */
export function rewardAdDeviceId(): string {
  const kept = storage.get(DEVICE_ID_KEY)
  if (typeof kept === 'string' && /^[\w-]{8,64}$/.test(kept))
    return kept
  const made = `sd${Date.now().toString(36)}${Math.random().toString(36).slice(2, 18)}`
  storage.set(DEVICE_ID_KEY, made)
  return made
}
