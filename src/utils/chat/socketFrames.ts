/*
 * Sends one event to other members through the configured socket transport. The payload is turned
 * into JSON once, and the transport's type then decides which envelope carries that text and where
 * the addressees go.
 */
import { core } from '@/core'
import { qamsocket } from '@/qamsocket'
import type { ImMessage } from '@/qamsocket/transports/messaging'

type Address = number | string | (number | string)[]

/** Sends an event to other members, in the format of the configured transport. */
export function SocketSend(payload: Record<string, unknown>, to: Address, url = '', toGroup = false) {
  const { type } = core.system.socket
  const text = JSON.stringify(payload)
  // Only the second branch uses toGroup, and only the last one passes on the url.
  if (type === 'local')
    qamsocket.Send({ Method: 'Message/SendToUsers', Type: 0, Message: text, data: { userIds: to } })
  else if (type === 'tim')
    qamsocket.Send({ to: String(to), conversationType: toGroup ? 'group' : 'member', payload: { text } } satisfies ImMessage, type)
  else
    qamsocket.Send({ content: text, to }, type, url)
}
