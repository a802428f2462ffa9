import { staticUrl } from '@/core/addresses'
import { createPlayer } from '@/platform/audio'
import { emit } from '@/platform/events'
import { client } from './client'

const notice = createPlayer({})
const ring = createPlayer({ loop: true })

notice.onStart = () => client.Playing = true
notice.onEnd = () => client.Playing = false

/** Called when a connection is open, since the address of the static folder is known only then. */
export function prepareNotice() {
  notice.src = staticUrl('notice.mp3')
}

export function playNotice() {
  prepareNotice()
  notice.play()
}

export function startIncomingRing() {
  ring.stop()
  ring.src = staticUrl('sounds/lingsheng.mp3')
  ring.play()
}

/** Stops the ringing after the call was answered, refused or cancelled. */
export function stopIncomingRing() {
  ring.stop()
  const wasRinging = client.IncomingCall.active
  client.IncomingCall = { active: false, consumed: true, payload: undefined }
  if (wasRinging)
    emit('IncomingCallEnded')
}
