import { shapeOf } from '@/core/shapes'
import { openSocket } from '@/platform/socket'
import { parseRecord } from '@/shared/values'
import type { Transport } from '../client'
import type { CloseReport } from '../events'

export interface SocketFrame {
  method?: string
  type?: number
  data?: { message?: unknown }
  /** in the answer to the handshake: messages have ascending ids and are repeated until they are acknowledged */
  numbered?: boolean
  /** only meaningful if the server has sent `numbered` */
  id?: number
}

/** Frames are JSON objects; anything else is ignored. */
interface Handlers {
  onOpen: () => void
  onFrame: (frame: SocketFrame) => void
  onError: (error: { message: string }) => void
  onClose: (report: CloseReport) => void
}

const frames = shapeOf<SocketFrame>()

/** Throws when the platform refuses the address. */
export function openWebSocket(server: string, { onOpen, onFrame, onError, onClose }: Handlers, timeout?: number): Transport {
  return openSocket(server, {
    onOpen,
    onMessage(text) {
      const frame = parseRecord(text)
      if (frame)
        onFrame(frames.take(frame))
    },
    onError,
    onClose,
  }, timeout)
}
