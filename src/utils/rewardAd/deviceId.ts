import { storage } from '@/platform/storage'

const key = 'signin_device_id'

/** Names this phone to the server, which pays only so many videos a day on each. */
export function rewardAdDeviceId(): string {
  const kept = storage.get(key)
  if (typeof kept === 'string' && /^[\w-]{8,64}$/.test(kept))
    return kept
  const made = `sd${Date.now().toString(36)}${Math.random().toString(36).slice(2, 18)}`
  storage.set(key, made)
  return made
}
