/*
 * Provides the follow button of a card and the action behind it. A tap sends the change, then puts
 * the returned relation into a new card object, from which the computed button follows.
 */
import { computed, type Ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { followButton, type FollowRelation, followOrUnfollow } from '@/utils/members/follow'
import type { MemberPerson, MemberProfile } from './member.dto'

declare module '@/platform/events' {
  interface AppEvents {
    /** Somebody has followed or unfollowed the member. */
    SRfollow: { uid: number }
  }
}

/** Applies a new relation, and adjusts the number of fans. */
export function withRelation(member: MemberPerson, relation: FollowRelation | undefined): MemberPerson {
  // Compares old and new state, so applying the same relation twice counts once: 4 fans become 5,
  // then stay 5. Without a relation nothing changes.
  const change = relation ? Number(Boolean(relation.is_following)) - Number(Boolean(member.is_following)) : 0
  return { ...member, ...relation, ...change && { fans_count: Math.max(0, (member.fans_count ?? 0) + change) } }
}

export function useFollow(card: Ref<MemberProfile>) {
  const { busy: followBusy, runExclusive } = useBusy()
  const button = computed(() => followButton(card.value.member))

  // The card is read again after the request, so that a reload in the meantime isn't overwritten
  // with the old member.
  const toggleFollow = () => runExclusive(async () => {
    const { member } = card.value
    const relation = member.uid ? await followOrUnfollow(member.uid, member) : undefined
    card.value = { ...card.value, member: withRelation(card.value.member, relation) }
  })

  return { button, followBusy, toggleFollow }
}
