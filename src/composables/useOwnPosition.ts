import { ref, shallowRef } from 'vue'
import { core } from '@/core'
import type { LocationFix } from '@/core/device'
import type { ServerReply } from '@/core/reply.dto'
import { useLatestRequest } from './useLatestRequest'

/** Finds the member's position and sends it to the server, for pages that list what is nearby. */
export function useOwnPosition() {
  /** the last position that was sent to the server */
  const place = shallowRef<LocationFix>()
  const locating = ref(false)
  const requests = useLatestRequest()

  /** Sends the position and gives the server's reply; undefined without a position or when the request is outdated. */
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
