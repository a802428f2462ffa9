/*
 * Builds the name card of one member as another person sees it. The relation between the two is
 * worked out once and then decides which actions are offered and what the friend part holds.
 * Visitors get the card too, with the actions that depend on a relation turned off.
 */
import type { Routes } from '../routing'
import { privateKey } from '../data/conversations'
import { findFriendship, findMember } from '../data/members'
import { Refusal, whole } from '../routing'

export const memberRoutes: Routes = {
  /** A member as others see them. */
  member({ params, member: viewer, data }) {
    // A member who sends no uid gets their own card.
    const member = findMember(data, whole(params.uid) || (viewer?.uid ?? 0))
    if (!member)
      throw new Refusal('用户不存在', { redirect: 'back' })
    const friendship = viewer && findFriendship(data, viewer.uid, member.uid)
    // A blocked friendship still keeps `makefriend` off, because it exists, but it no longer
    // allows `transfer` and is reported with status 0.
    const isFriend = Boolean(friendship && !friendship.blocked)
    // False for visitors and on one's own card, which turns off messages, friend requests,
    // shielding and reports.
    const isOther = Boolean(viewer && viewer.uid !== member.uid)
    return {
      title: '名片',
      userid: 'Orvane号',
      member: {
        uid: member.uid,
        userid: member.userid,
        nickname: member.nickname,
        avatar: member.avatar,
        gender: member.gender,
        bio: member.bio,
        groupid: member.groupid,
        status: member.banned ? 0 : 1,
      },
      actions: { sendmsg: isOther, makefriend: isOther && !friendship, moments: true, shielding: isOther, transfer: isFriend, report: isOther },
      navs: [],
      profiles: [],
      details: [],
      validation_apply: member.settings.validation_apply,
      friend: {
        id: friendship?.id ?? 0,
        fuid: friendship?.fuid ?? 0,
        status: Number(isFriend),
        muted: Number((viewer && data.conversations[privateKey(viewer.uid, member.uid)]?.sides[viewer.uid]?.muted) ?? false),
        remark: friendship?.remark ?? '',
      },
      tofriend: { apply: 0, note: '' },
      group: { id: 0, ismanager: false },
      albums: [],
      shareinfo: { title: member.nickname, cover: member.avatar, url: '', desc: member.bio },
    }
  },
}
