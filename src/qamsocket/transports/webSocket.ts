import { isRecord } from '@/core/records'
import { openSocket } from '@/platform/socket'
import type { Transport } from '../client'
import type { CloseReport } from '../events'

export interface SocketFrame {
  method?: string
  type?: number | string
  data?: { message?: unknown }
  /** from servers that send a message again until they have its receipt; it grows */
  id?: number
}

interface Handlers {
  onOpen: () => void
  onFrame: (frame: SocketFrame) => void
  onError: (error: { message: string }) => void
  onClose: (report: CloseReport) => void
}

/** Frames are JSON objects; anything else is ignored. */
export function parseFrame(data: unknown): SocketFrame | undefined {
  try {
    const frame: unknown = typeof data === 'string' ? JSON.parse(data) : data
    return isRecord(frame) ? frame : undefined
  }
  catch {
    return undefined
  }
}

/** Throws when the platform refuses the address. */
export function openWebSocket(server: string, handlers: Handlers): Transport {
  return openSocket(server, {
    onOpen: handlers.onOpen,
    onMessage: (data) => {
      const frame = parseFrame(data)
      if (frame)
        handlers.onFrame(frame)
    },
    onError: handlers.onError,
    onClose: ({ code, reason }) => handlers.onClose({ code, reason }),
  })
}
