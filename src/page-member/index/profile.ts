import { completedMerchant } from './merchant/completedMerchant'
import type { MemberPerson, MemberActions, MemberProfile } from './member.dto'

const nobody: MemberPerson = { uid: 0, userid: '', nickname: '', avatar: '', gender: 0 }

const nothing: MemberActions = { sendmsg: false, makefriend: false, moments: false, shielding: false, transfer: false, report: false }

/** The record with everything that a server may leave out. */
export function completed(reply: Partial<MemberProfile> = {}): MemberProfile {
  return {
    title: '',
    userid: '',
    validation_apply: 0,
    ...reply,
    member: { ...nobody, ...reply.member },
    actions: { ...nothing, ...reply.actions },
    navs: reply.navs ?? [],
    profiles: reply.profiles ?? [],
    details: reply.details ?? [],
    albums: reply.albums ?? [],
    friend: { id: 0, fuid: 0, status: 0, muted: 0, remark: '', ...reply.friend },
    tofriend: { apply: 0, note: '', ...reply.tofriend },
    group: { id: 0, ismanager: false, ...reply.group },
    shareinfo: { title: '', cover: '', url: '', desc: '', ...reply.shareinfo },
    merchant: reply.merchant && completedMerchant(reply.merchant),
  }
}

export const isFriend = ({ friend }: MemberProfile) => friend.status === 1

export const isBlocked = ({ friend }: MemberProfile) => friend.id > 0 && !isFriend({ friend } as MemberProfile)

export const asksForFriendship = (card: MemberProfile) => !isFriend(card) && card.tofriend.apply > 0

export const nameOf = ({ friend, member }: MemberProfile) => friend.remark || member.nickname
