import type { SocketOptions } from '@/core/configuration.dto'
import type { IncomingCallInvite } from './events'
import type { ImSdk } from './transports/messaging'

/** What carries the frames, whichever kind it is. */
export interface Transport {
  /** False when nothing is open to carry it. */
  send: (text: string) => boolean
  close: (code: number, reason: string) => void
  /** No event of it is heard afterwards. */
  release: () => void
}

/** What the socket client knows; its operations join it in index.ts. */
export const client = {
  /** the instant-messaging SDK, once the transport "tim" has loaded it */
  TIM: undefined as ImSdk | undefined,
  /** `connecting` while a call is being set up or held */
  TRTC: { connecting: false },
  /** the ringing call; whoever shows it marks it consumed */
  IncomingCall: { active: false, consumed: false, payload: undefined } as { active: boolean, consumed: boolean, payload?: IncomingCallInvite },
  /** keys (type and id) of muted conversations */
  mutedIds: [] as string[],
  /** key of the conversation that is open in the chat page */
  ChatId: '',
  /** the transport is open and the server has answered */
  Connected: false,
  debugMode: false,
  /** a notice or a voice message sounds */
  Playing: false,
  Vibrating: false,
  /** the server has answered since the last heartbeat */
  Heartbeat: false,
  Socket: undefined as Transport | undefined,
  SocketType: 'local' as 'local' | 'tim' | 'third',
  /** the member's signature, sender of outgoing frames */
  UserSign: '',
  options: {} as Partial<SocketOptions>,
}

/** Where the phone keeps `mutedIds` for the next start. */
export const mutedIdsKey = (uid: number) => `velmora_muted_dialogs${uid}`

export function logs(...details: unknown[]) {
  if (client.debugMode)
    console.log(...details)
}

export function errs(...details: unknown[]) {
  if (client.debugMode)
    console.error(...details)
}
