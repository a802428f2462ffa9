import type { Socket } from 'socket.io-client'
import type { Transport } from '../client'

/** The event-based protocol only reports that the member is online; it carries no messages of the app. */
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
