import { core } from '@/core'
import type { CallMessage } from '@/platform/call'
import { callSession } from './session'

declare module '@/platform/events' {
  interface AppEvents {
    SRtrtcrelay: { roomid: number, messages: CallMessage[] }
  }
}

/** An older message is of no use to a connection that is being repaired. */
const patience = 5000

/**
 * Brings the connection's messages to the other member through the server, in their order; those that come
 * meanwhile go together. Until the call is answered only the newest waits: there is nobody to hear the others.
 */
export function createRelay() {
  let waiting: CallMessage[] = []
  let sending = false

  async function flush() {
    if (sending)
      return
    sending = true
    while (waiting.length && callSession.joined) {
      const messages = waiting
      waiting = []
      await core.post('trtc/relay', { roomid: callSession.roomid, messages }, { quiet: true, signal: AbortSignal.timeout(patience) }).catch(() => {})
    }
    sending = false
  }

  function send(message: CallMessage) {
    waiting = callSession.joined ? [...waiting, message] : [message]
    void flush()
  }

  return { send, flush }
}
