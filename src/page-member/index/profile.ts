/*
 * Completes a server's reply to a full card and answers questions about the relation on it. The
 * predicates read `friend` and `tofriend` unchecked, so they need a card that went through
 * `withCardDefaults`.
 */
import type { MemberPerson, MemberActions, MemberProfile } from './member.dto'
import { withMerchantDefaults } from './merchant/withMerchantDefaults'

const emptyMember: MemberPerson = { uid: 0, userid: '', nickname: '', avatar: '', gender: 0 }

const noActions: MemberActions = { sendmsg: false, makefriend: false, moments: false, shielding: false, transfer: false, report: false }

/** Adds defaults for the fields that a server may omit. */
export function withCardDefaults(reply: Partial<MemberProfile> = {}): MemberProfile {
  // The nested parts come after `...reply`; before it, a partial `friend` would replace its
  // defaults. `merchant` stays undefined for an ordinary member.
  return {
    title: '',
    userid: '',
    validation_apply: 0,
    ...reply,
    member: { ...emptyMember, ...reply.member },
    actions: { ...noActions, ...reply.actions },
    navs: reply.navs ?? [],
    profiles: reply.profiles ?? [],
    details: reply.details ?? [],
    albums: reply.albums ?? [],
    friend: { id: 0, fuid: 0, status: 0, muted: 0, remark: '', ...reply.friend },
    tofriend: { apply: 0, note: '', ...reply.tofriend },
    group: { id: 0, ismanager: false, ...reply.group },
    shareinfo: { title: '', cover: '', url: '', desc: '', ...reply.shareinfo },
    merchant: reply.merchant && withMerchantDefaults(reply.merchant),
  }
}

export const isFriend = ({ friend }: MemberProfile) => friend.status === 1

/**
 * An id of 1 with status 0 is blocked; id 0 with status 0 is a stranger.
 */
export const isBlocked = ({ friend }: MemberProfile) => friend.id > 0 && !isFriend({ friend } as MemberProfile)

/**
 * Friendship outweighs a request that still has `apply` above 0.
 */
export const asksForFriendship = (card: MemberProfile) => !isFriend(card) && card.tofriend.apply > 0

export const nameOf = ({ friend, member }: MemberProfile) => friend.remark || member.nickname
