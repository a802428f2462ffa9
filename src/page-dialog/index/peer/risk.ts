import { type ChatMessage, kinds } from '@/shared/chat'

/** The other member of a private chat. Fields are absent until they are loaded. */
export interface PeerFacts {
  isFriend?: boolean
  isAuthenticated?: boolean
  isBanned?: boolean
}

interface RiskLines {
  addFriend: boolean
  unverified: boolean
  banned: boolean
}

/** The peer's share of the messages in a private chat, in percent; undefined without messages. */
export function peerPrivateInteractionPercent(messages: Pick<ChatMessage, 'uid' | 'highmode' | 'special'>[], me: number, peer: number): number | undefined {
  const counted = messages.filter(({ uid, highmode, special }) =>
    highmode !== kinds.system && special?.type !== 'revoked' && [me, peer].includes(uid))
  return counted.length ? Math.round(counted.filter(({ uid }) => uid === peer).length / counted.length * 100) : undefined
}

/** With a larger share of the messages, an unverified stranger is a possible fraud. */
const MAX_UNSUSPICIOUS_PERCENT = 30

export function riskLines({ isFriend, isAuthenticated, isBanned }: PeerFacts, percent?: number): RiskLines {
  const isStranger = isFriend === false
  const banned = isBanned === true
  const unverified = isStranger && !isAuthenticated && percent !== undefined && percent > MAX_UNSUSPICIOUS_PERCENT
  return { banned, unverified, addFriend: isStranger && !unverified && !banned }
}
