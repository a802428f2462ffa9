/*
 * Gathers a member's card page from profile, moments and relations, fitted to the signed-in
 * viewer, whose own page is shown if no uid is given.
 */
import type { CardHomepage } from '../../../src/page-album/homepage/homepage.dto'
import { staticUrl } from '../../base/addresses'
import { nameFor } from '../../chat/messages'
import { findMember } from '../../data/members'
import { moments } from '../../data/moments'
import { findFriendship, followStatus, friendships } from '../../data/relations'
import { cardPages } from '../../data/samples/cardPages'
import type { Routes } from '../../routing'
import { Refusal, signedIn, whole } from '../../routing'
import { maskedMobile } from '../../signIn/mobileNumbers'

export const routes: Routes = {
  'album/homepage'(call): Partial<CardHomepage> {
    const { data, params } = call
    const me = signedIn(call)
    const member = findMember(data, whole(params.uid) || me.uid)
    if (!member)
      throw new Refusal('用户不存在', { redirect: '' })
    const { uid, avatar, bio, mobile, residecity } = member
    const isOwn = uid === me.uid
    // The owner and friends get the full mobile number, others the masked one.
    const mayCall = isOwn || findFriendship(data, uid, me.uid) !== undefined
    // Statuses 1 and 3 count as followed below; the 0 for one's own page makes is_followed false
    // without a lookup.
    const status = isOwn ? 0 : followStatus(data, me.uid, uid)
    // The entry in cardPages comes last, so its fields replace computed ones; a uid without an
    // entry adds nothing.
    return {
      title: '个人朋友圈主页',
      views: data.rows(moments, { uid }).reduce((views, moment) => views + moment.views, 0),
      connections: data.count(friendships, { uid }),
      nickname: isOwn ? member.nickname : nameFor(data, me, member),
      avatar_url: avatar || staticUrl('avatars/default.svg'),
      slogan: bio,
      address: residecity,
      phone_number: mayCall ? mobile : maskedMobile(mobile),
      is_followed: status === 1 || status === 3,
      ...cardPages[uid],
    }
  },
}
