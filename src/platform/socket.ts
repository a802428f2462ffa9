interface SocketClosing {
  code: number
  reason: string
}

export interface SocketHandlers {
  onOpen?: () => void
  onMessage?: (text: string) => void
  onError?: (error: { message: string }) => void
  /** Called once. */
  onClose?: (closing: SocketClosing) => void
}

export interface Socket {
  /** False when the connection isn't open: the text is dropped. */
  send: (text: string) => boolean
  /**
   * Closes the connection and reports that at once with the given code: for a dead connection, the browser's own event
   * can take minutes.
   */
  close: (code?: number, reason?: string) => void
  /** Removes the handlers; no event is reported afterwards. */
  release: () => void
}

/** Browsers accept only these codes from an app. Others are mapped to 4000 and above. */
function wireCode(code: number): number {
  return code === 1000 || (code >= 3000 && code <= 4999) ? code : 4000 + code % 1000
}

/** Truncates the reason to the 123 bytes that a close frame can hold. */
function wireReason(reason: string): string {
  let short = reason.slice(0, 123)
  while (new TextEncoder().encode(short).length > 123)
    short = short.slice(0, -1)
  return short
}

/** ms in which the connection has to open; browsers would wait for minutes */
const OPEN_TIMEOUT = 60_000

/* Both in milliseconds, of the last socket that was opened. */
let openedAt = Infinity
let heardAt = 0

/** Whether a socket from before that time has carried messages since: the line works, and who doesn't answer is just slow. */
export const isLineAlive = (since: number) => openedAt < since && heardAt > since

/** Throws when the browser refuses the address. */
export function openSocket(url: string, handlers: SocketHandlers, timeout = OPEN_TIMEOUT): Socket {
  const socket = new WebSocket(url)
  const tooLate = setTimeout(() => socket.close(), timeout)
  let listener: SocketHandlers | undefined = handlers

  function finish(closing: SocketClosing) {
    const last = listener
    listener = undefined
    last?.onClose?.(closing)
  }

  socket.onopen = () => {
    clearTimeout(tooLate)
    openedAt = performance.now()
    listener?.onOpen?.()
  }
  socket.onerror = () => listener?.onError?.({ message: 'The connection failed' })
  socket.onclose = ({ code, reason }) => {
    clearTimeout(tooLate)
    finish({ code, reason })
  }
  socket.onmessage = ({ data }) => {
    heardAt = performance.now()
    if (typeof data === 'string')
      listener?.onMessage?.(data)
  }

  return {
    send(text) {
      if (socket.readyState !== WebSocket.OPEN)
        return false
      socket.send(text)
      return true
    },
    close(code = 1000, reason = '') {
      socket.close(wireCode(code), wireReason(reason))
      finish({ code, reason })
    },
    release() {
      listener = undefined
    },
  }
}
