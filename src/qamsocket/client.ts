import type { SocketOptions } from '@/core/configuration.dto'
import type { IncomingCallInvite } from './events'
import type { ImSdk } from './transports/messaging'

/** The connection that carries the frames, of any type. */
export interface Transport {
  /** False when the connection isn't open. */
  send: (text: string) => boolean
  close: (code: number, reason: string) => void
  /** Removes the handlers; no event is reported afterwards. */
  release: () => void
}

/** The state of the socket client; index.ts adds the operations. */
export const client = {
  /** the instant-messaging SDK, once the transport "tim" has loaded it */
  TIM: undefined as ImSdk | undefined,
  /** `connecting` while a call is being set up or held */
  TRTC: { connecting: false },
  /** the ringing call; the component that shows it sets `consumed` */
  IncomingCall: { active: false, consumed: false, payload: undefined } as { active: boolean, consumed: boolean, payload?: IncomingCallInvite },
  /** keys (type and id) of muted conversations */
  mutedIds: [] as string[],
  /** key of the conversation that is open in the chat page */
  ChatId: '',
  /** the transport is open and the server has answered */
  Connected: false,
  debugMode: false,
  /** a notification sound or a voice message is playing */
  Playing: false,
  Vibrating: false,
  /** the server has answered since the last heartbeat */
  Heartbeat: false,
  /** the last connection has stopped answering, as all others of its time may have */
  isLineDead: false,
  Socket: undefined as Transport | undefined,
  SocketType: 'local' as 'local' | 'tim' | 'third',
  /** the member's signature, sender of outgoing frames */
  UserSign: '',
  options: {} as Partial<SocketOptions>,
}

/** The storage key of `mutedIds`. */
export const mutedIdsKey = (uid: number) => `velmora_muted_dialogs${uid}`

export function logs(...details: unknown[]) {
  if (client.debugMode)
    console.log(...details)
}

export function errs(...details: unknown[]) {
  if (client.debugMode)
    console.error(...details)
}
