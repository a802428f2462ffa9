import { computed, shallowRef, watch } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { isRecord } from '@/shared/values'
import type { Peer } from '../conversation/conversation.dto'
import { useOpenConversation } from '../screen/openConversation'
import { type PeerFacts, peerPrivateInteractionPercent, riskLines } from './risk'

export interface OperatorPeerInfo {
  operator_role: number
  operator_grade: number
  grade_name: string
  rating_avg: number
  served_count: number
}

interface PeerInfoReply extends ServerReply {
  data?: OperatorPeerInfo
  message?: { data?: OperatorPeerInfo } | string
}

/** What counts here of a member's profile. */
interface Profile {
  friend?: { status?: number }
  member?: { authenticated?: boolean, status?: number }
}

const isBanned = (status?: number) => status === undefined ? undefined : status === 0

/** Whom the member talks to in a private chat: what to beware of, and whether it is an operator. */
export function usePeer() {
  const { chat } = useOpenConversation()
  /** from the peer's profile, for what the conversation doesn't say */
  const learned = shallowRef<PeerFacts>({})
  const operatorBadge = shallowRef<OperatorPeerInfo>()

  const peer = computed(() => chat.type === 'normal' && chat.inited ? chat.data.member : undefined)
  const facts = computed((): PeerFacts => ({
    isFriend: peer.value?.is_friend ?? learned.value.isFriend,
    isAuthenticated: peer.value?.authenticated ?? learned.value.isAuthenticated,
    isBanned: isBanned(peer.value?.status) ?? learned.value.isBanned,
  }))
  const risks = computed(() => riskLines(facts.value, peerPrivateInteractionPercent(chat.data.messages, chat.owner, chat.chatid)))

  async function syncFriendRiskState({ uid, is_friend, authenticated, status }: Peer) {
    if ([is_friend, authenticated, status].every(value => value !== undefined))
      return
    const profile = await core.get<Profile>('member', { uid }, { quiet: true }).catch(() => undefined)
    if (!profile || core.isServerReply(profile))
      return
    const { friend, member } = profile
    learned.value = {
      isFriend: friend?.status === undefined ? undefined : friend.status === 1,
      isAuthenticated: member?.authenticated,
      isBanned: isBanned(member?.status),
    }
  }

  async function loadOperatorBadge(uid: number) {
    const reply = await core.get<PeerInfoReply>('operator.peerInfo', { uid }, { quiet: true }).catch(() => undefined)
    const { data } = isRecord(reply?.message) ? reply.message : reply ?? {}
    operatorBadge.value = reply?.type === 'error' ? undefined : data
  }

  // Each load brings a new record.
  watch(peer, (now) => {
    if (!now?.uid)
      return
    void syncFriendRiskState(now)
    void loadOperatorBadge(now.uid)
  }, { immediate: true })

  const goAddFriendFromRisk = () => core.navito('friend/apply', { uid: chat.chatid })

  return { risks, operatorBadge, goAddFriendFromRisk }
}
