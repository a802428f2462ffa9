import { type ChatMessage, kinds } from '@/shared/chat'

/** What is known of the other member of a private chat; absent until it is. */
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

/** How much of a private chat the peer has said, in percent; undefined before anybody has said anything. */
export function peerPrivateInteractionPercent(messages: Pick<ChatMessage, 'uid' | 'highmode' | 'special'>[], me: number, peer: number): number | undefined {
  const said = messages.filter(({ uid, highmode, special }) =>
    highmode !== kinds.system && special?.type !== 'revoked' && [me, peer].includes(uid))
  return said.length ? Math.round(said.filter(({ uid }) => uid === peer).length / said.length * 100) : undefined
}

const talkative = 30

export function riskLines({ isFriend, isAuthenticated, isBanned }: PeerFacts, percent?: number): RiskLines {
  const isStranger = isFriend === false
  const banned = isBanned === true
  const unverified = isStranger && !isAuthenticated && percent !== undefined && percent > talkative
  return { banned, unverified, addFriend: isStranger && !unverified && !banned }
}
