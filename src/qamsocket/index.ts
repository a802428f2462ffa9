import { client, errs, logs } from './client'
import { Received } from './dispatch'
import { heartbeatGuard, heartbeatRelease } from './heartbeat'
import { Logout, Send } from './sending'
import { prepareNotice, startIncomingRing, stopIncomingRing } from './sounds'
import { TimREVOKED } from './transports/messaging'

export type * from './events'
export type * from './events.dto'

/** Called when a connection is open; the signature becomes the sender of outgoing frames. */
function Ready(userSign?: unknown) {
  if (typeof userSign === 'string' && userSign)
    client.UserSign = userSign
  prepareNotice()
}

/** The event of the SDK has no signature, so the current one stays. */
function TIMSdkReady(_event?: unknown) {
  Ready()
}

/** The one socket client; it lives as long as the app. The core opens its connections. */
export const qamsocket = Object.assign(client, {
  Send,
  Logout,
  Ready,
  TIMSdkReady,
  TimREVOKED,
  Received,
  heartbeatGuard,
  heartbeatRelease,
  startIncomingRing,
  stopIncomingRing,
  logs,
  errs,
})
