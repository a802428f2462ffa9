import { computed, shallowRef, watch } from 'vue'
import { core } from '@/core'
import { isRecord, toInteger } from '@/core/values'
import type { Peer } from '../conversation/record'
import { useOpenConversation } from '../screen/openConversation'
import { type PeerFacts, peerPrivateInteractionPercent, riskLines } from './risk'

export interface OperatorPeerInfo {
  operator_role: number
  operator_grade: number
  grade_name: string
  rating_avg: number
  served_count: number
}

const isOne = (value: unknown) => value === null || value === undefined ? undefined : Number(value) === 1
const isZero = (value: unknown) => value === null || value === undefined ? undefined : Number(value) === 0

/** Whom the member talks to in a private chat: what to beware of, and whether it is an operator. */
export function usePeer() {
  const { chat } = useOpenConversation()
  /** from the peer's profile, for what the conversation doesn't say */
  const learned = shallowRef<PeerFacts>({})
  const operatorBadge = shallowRef<OperatorPeerInfo>()

  const peer = computed(() => chat.type === 'normal' && chat.inited ? chat.data.member : undefined)
  const facts = computed((): PeerFacts => ({
    isFriend: isOne(peer.value?.is_friend) ?? learned.value.isFriend,
    isAuthenticated: isOne(peer.value?.authenticated) ?? learned.value.isAuthenticated,
    isBanned: isZero(peer.value?.status) ?? learned.value.isBanned,
  }))
  const risks = computed(() => riskLines(facts.value, peerPrivateInteractionPercent(chat.data.messages, chat.owner, chat.chatid)))

  async function syncFriendRiskState({ uid, is_friend, authenticated, status }: Peer) {
    if ([is_friend, authenticated, status].every(value => value !== undefined && value !== null))
      return
    const profile = await core.get('member', { uid }, { quiet: true }).catch(() => undefined)
    if (!isRecord(profile) || core.isServerReply(profile))
      return
    const friend = isRecord(profile.friend) ? profile.friend : {}
    const member = isRecord(profile.member) ? profile.member : {}
    learned.value = { isFriend: isOne(friend.status), isAuthenticated: isOne(member.authenticated), isBanned: isZero(member.status) }
  }

  async function loadOperatorBadge(uid: number) {
    const reply = await core.get<Record<string, unknown>>('operator.peerInfo', { uid }, { quiet: true }).catch(() => undefined)
    const record = isRecord(reply?.message) ? reply.message : reply
    const data = isRecord(record) && reply?.type !== 'error' && isRecord(record.data) ? record.data : undefined
    operatorBadge.value = data && {
      operator_role: toInteger(data.operator_role),
      operator_grade: toInteger(data.operator_grade),
      grade_name: String(data.grade_name ?? ''),
      rating_avg: Number(data.rating_avg) || 0,
      served_count: toInteger(data.served_count),
    }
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
