import { request } from '@/platform/http'
import { client, errs, logs } from './client'
import { cancelReconnect } from './reconnecting'
import { type ImMessage, sendMessage } from './transports/messaging'

/** A frame of the "local" transport, a message of the SDK on "tim", or any record for a server that accepts POST requests. */
type OutgoingFrame = Record<string, unknown>

const CLOSE_NORMAL = 1000

/** Sends a frame. A failure is only logged: chat messages don't depend on it, since they go through the server's API. */
export function Send(frame: OutgoingFrame = {}, type = 'local', url = ''): void {
  if (type === 'tim')
    sendMessage(frame as unknown as ImMessage).catch(error => errs('Socket数据发送失败：', error))
  else if (type !== 'local')
    post(frame, url)
  else
    sendFrame(frame)
}

function sendFrame(frame: OutgoingFrame) {
  frame.fromId ||= client.UserSign
  if (client.Socket?.send(JSON.stringify(frame)))
    logs('Socket数据发送成功')
  else
    errs('Socket数据发送失败：', frame.Method)
}

async function post(frame: OutgoingFrame, url: string) {
  if (!url)
    return
  try {
    // The reply is JSONP and isn't used, so it isn't parsed.
    const { status } = await request({ url, method: 'POST', data: frame, dataType: 'text' })
    logs('Socket数据发送成功', status)
  }
  catch (error) {
    errs('Socket数据发送失败：', error)
  }
}

/** Closes the open transport. Any code other than 1000 leads to a reconnection. */
export function Logout(_type = 'local', code = CLOSE_NORMAL, reason = 'logout'): void {
  if (code === CLOSE_NORMAL)
    cancelReconnect()
  client.Connected = false
  client.Socket?.close(code, reason)
}
