/*
 * Collects what is known about the other member of a private chat and derives warnings and an
 * operator badge from it. Once the conversation has loaded, the watcher starts two independent
 * quiet requests: one fills gaps in the peer's facts from the profile, the other fetches the
 * badge. The warnings are computed, so they follow both the facts and new messages.
 */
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

/** The used fields of a member's profile. */
interface Profile {
  friend?: { status?: number }
  member?: { authenticated?: boolean, status?: number }
}

/**
 * Undefined must stay undefined, so that the fallback to the profile works; only a status of 0
 * means banned.
 */
const isBanned = (status?: number) => status === undefined ? undefined : status === 0

/** Warnings about the other member of a private chat, and the badge of an operator. */
export function usePeer() {
  const { chat } = useOpenConversation()
  /** from the peer's profile, for fields that the conversation lacks */
  const profileFacts = shallowRef<PeerFacts>({})
  const operatorBadge = shallowRef<OperatorPeerInfo>()

  // Undefined in groups and before the load, which leaves the facts unknown and starts no
  // requests.
  const peer = computed(() => chat.type === 'normal' && chat.inited ? chat.data.member : undefined)
  // The conversation's value wins even when it is false; the profile is used only for null or
  // undefined.
  const facts = computed((): PeerFacts => ({
    isFriend: peer.value?.is_friend ?? profileFacts.value.isFriend,
    isAuthenticated: peer.value?.authenticated ?? profileFacts.value.isAuthenticated,
    isBanned: isBanned(peer.value?.status) ?? profileFacts.value.isBanned,
  }))
  // In a private chat the chatid is the peer's uid.
  const risks = computed(() => riskLines(facts.value, peerPrivateInteractionPercent(chat.data.messages, chat.owner, chat.chatid)))

  async function syncFriendRiskState({ uid, is_friend, authenticated, status }: Peer) {
    // The profile is requested only if at least one of the three fields is missing.
    if ([is_friend, authenticated, status].every(value => value !== undefined))
      return
    const profile = await core.get<Profile>('member', { uid }, { quiet: true }).catch(() => undefined)
    if (!profile || core.isServerReply(profile))
      return
    const { friend, member } = profile
    // Fields that the profile lacks stay undefined instead of false. A false isFriend would make
    // the peer a stranger and cause a warning without evidence.
    profileFacts.value = {
      isFriend: friend?.status === undefined ? undefined : friend.status === 1,
      isAuthenticated: member?.authenticated,
      isBanned: isBanned(member?.status),
    }
  }

  async function loadOperatorBadge(uid: number) {
    const reply = await core.get<PeerInfoReply>('operator.peerInfo', { uid }, { quiet: true }).catch(() => undefined)
    // The badge may be inside message or directly in the reply. A text message or a failed request
    // leads to the second form, where data can be undefined.
    const { data } = isRecord(reply?.message) ? reply.message : reply ?? {}
    // An error clears the badge, so one from an earlier load doesn't remain.
    operatorBadge.value = reply?.type === 'error' ? undefined : data
  }

  // Runs after each load, which replaces the object.
  watch(peer, (now) => {
    if (!now?.uid)
      return
    void syncFriendRiskState(now)
    void loadOperatorBadge(now.uid)
  }, { immediate: true })

  const goAddFriendFromRisk = () => core.navito('friend/apply', { uid: chat.chatid })

  return { risks, operatorBadge, goAddFriendFromRisk }
}
