import { client, logs } from './client'
import { Logout, Send } from './sending'

const interval = 15000

let timer: ReturnType<typeof setInterval> | undefined

/** Keeps asking the server for a sign of life; a beat without an answer closes the connection. */
export function heartbeatGuard(userSign: string) {
  heartbeatRelease()
  timer = setInterval(() => beat(userSign), interval)
}

export function heartbeatRelease() {
  clearInterval(timer)
  return true
}

function beat(userSign: string) {
  if (client.Heartbeat) {
    client.Heartbeat = false
    Send({ Method: 'Message/Heartbeat', Type: 0, Message: '', fromId: userSign, data: {} })
    return
  }
  logs('已经失去心跳急需抢救')
  heartbeatRelease()
  Logout(client.SocketType, 3019, 'Disconnect')
}
