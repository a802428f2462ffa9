import { client, logs } from './client'
import { Logout, Send } from './sending'

const INTERVAL = 15000

let timer: ReturnType<typeof setInterval> | undefined

/** Sends a heartbeat every 15 s. Closes the connection when the previous one wasn't answered. */
export function heartbeatGuard(userSign: string) {
  heartbeatRelease()
  timer = setInterval(() => sendHeartbeat(userSign), INTERVAL)
}

export function heartbeatRelease() {
  clearInterval(timer)
  return true
}

function sendHeartbeat(userSign: string) {
  if (client.Heartbeat) {
    client.Heartbeat = false
    Send({ Method: 'Message/Heartbeat', Type: 0, Message: '', fromId: userSign, data: {} })
    return
  }
  logs('已经失去心跳急需抢救')
  heartbeatRelease()
  Logout(client.SocketType, 3019, 'Disconnect')
}
