import { ref, shallowRef } from 'vue'
import { core } from '@/core'
import type { LocationFix } from '@/core/device'
import type { ServerReply } from '@/core/reply.dto'
import { useLatestRequest } from './useLatestRequest'

/** Where the member is, for pages that list who or what is near: found, and told to the server. */
export function useOwnPosition() {
  /** what the server has been told */
  const place = shallowRef<LocationFix>()
  const locating = ref(false)
  const requests = useLatestRequest()

  /** The server's answer; nothing when the phone gives no position, or when nobody waits for it any more. */
  async function send(): Promise<ServerReply | undefined> {
    if (locating.value)
      return
    const isLatest = requests.begin()
    locating.value = true
    try {
      const fix = await core.getpos()
      if (!fix?.lat || !fix.lng || !isLatest())
        return
      const reply = await core.post<ServerReply>('member/position', { poslat: fix.lat, poslng: fix.lng })
      if (!isLatest())
        return
      if (core.isSuccess(reply))
        place.value = fix
      return reply
    }
    finally {
      if (isLatest())
        locating.value = false
    }
  }

  function forget() {
    requests.cancel()
    locating.value = false
    place.value = undefined
  }

  return { place, locating, send, forget }
}
