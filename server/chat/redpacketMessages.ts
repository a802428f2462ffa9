import type { ChatMessage } from '../../src/shared/chat'
import { kinds } from '../../src/shared/chat'
import type { Data } from '../base/database'
import { redpackets, redpacketStatus, findClaim } from '../data/redpackets'

/** Marks the red packets among the messages that the member has opened or can no longer open. */
export function withClaims(data: Data, uid: number, messages: ChatMessage[]): ChatMessage[] {
  return messages.map((message) => {
    if (message.highmode !== kinds.redpacket)
      return message
    const value = message.special.value as { id: number }
    const packet = data.find(redpackets, { id: value.id })
    const grabed = !packet || redpacketStatus(packet) !== 1 || Boolean(findClaim(data, packet, uid))
    return { ...message, special: { ...message.special, value: { ...value, grabed } } }
  })
}
