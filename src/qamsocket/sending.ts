import { request } from '@/platform/http'
import { client, errs, logs } from './client'
import { cancelReconnect } from './reconnecting'
import { type ImMessage, sendMessage } from './transports/messaging'

/** The frame of the "local" transport, the SDK's message on "tim", any record for a server that takes posts. */
type OutgoingFrame = Record<string, unknown>

const signedOut = 1000

/** Sends once; what can't go out is dropped, since the server delivers the messages themselves. */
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
    // The answer is script text around JSON. It is of no use, so it stays text.
    const { status } = await request({ url, method: 'POST', data: frame, dataType: 'text' })
    logs('Socket数据发送成功', status)
  }
  catch (error) {
    errs('Socket数据发送失败：', error)
  }
}

/** Closes whatever transport is open. A close with another code than 1000 is reconnected. */
export function Logout(_type = 'local', code = signedOut, reason = 'logout'): void {
  if (code === signedOut)
    cancelReconnect()
  client.Connected = false
  client.Socket?.close(code, reason)
}
