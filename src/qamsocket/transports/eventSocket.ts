import type { Socket } from 'socket.io-client'
import type { Transport } from '../client'

/** The event-based protocol only announces the member: no message of the app travels over it. */
export function openEventSocket(server: string, userSign: string, onOpen: () => void): Transport {
  let socket: Socket | undefined
  let released = false

  async function connect() {
    const { io } = await import('socket.io-client')
    if (released)
      return
    socket = io(server)
    socket.on('connect', () => {
      socket?.emit('login', userSign)
      onOpen()
    })
  }

  function release() {
    released = true
    socket?.off()
  }

  connect().catch(error => console.error('The event socket could not be opened:', error))
  return {
    send: () => false,
    release,
    close(code, reason) {
      release()
      socket?.emit('logout', { code, reason })
      socket?.disconnect()
    },
  }
}
