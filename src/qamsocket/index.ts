import { client, errs, logs } from './client'
import { Received } from './dispatch'
import { heartbeatGuard, heartbeatRelease } from './heartbeat'
import { Logout, Send } from './sending'
import { prepareNotice, startIncomingRing, stopIncomingRing } from './sounds'
import { TimREVOKED } from './transports/messaging'

export type * from './events'
export type * from './events.dto'

/** A connection is open: its signature is the sender of what goes out. */
function Ready(userSign?: unknown) {
  if (typeof userSign === 'string' && userSign)
    client.UserSign = userSign
  prepareNotice()
}

/** The SDK's event names nobody, so the signature stays. */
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
