/*
 * Assembles a member's business card as a particular viewer, or a visitor without an account, may
 * see it. `cardView` collects the member, the stored card and the settings, and asks
 * `sharesWechatWith` whether to reveal the WeChat id and QR code. Members without a card still get
 * a view, with empty texts and lists. `countView` is separate, so building a view doesn't count as
 * one.
 */
import { or, and, eq, sql } from 'drizzle-orm'
import type { CardView } from '../../src/page-recommend/recommend.dto'
import { attachmentUrl } from '../base/addresses'
import type { Data } from '../base/database'
import { businessCards } from '../data/businessCards'
import { cooperationOptions, namesOf, resourceOptions } from '../data/cardChoices'
import { cooperationTargets } from '../data/cooperation'
import type { Member } from '../data/members'
import { memberSettingsOf } from '../data/members'
import { cardPool, recommendations } from '../data/recommendations'
import { findFriendship } from '../data/relations'
import { isRealNameVerified } from '../members/identities'
import { rightsOf } from '../members/memberGroups'
import { idsIn } from '../routing'

/**
 * Whether the viewer may see a member's WeChat id: friends, partners of a recommendation, and everybody if the member's
 * card is in the pool.
 */
function sharesWechatWith(data: Data, uid: number, viewer: Member | undefined): boolean {
  // Visitors never see the id, members always see their own.
  if (!viewer || viewer.uid === uid)
    return viewer !== undefined
  if (findFriendship(data, uid, viewer.uid) || data.find(cardPool, { uid }))
    return true
  // A recommendation counts in either direction, whichever of the two it was made to.
  const between = (one: number, other: number) => and(eq(recommendations.uid, one), eq(recommendations.target, other))
  return data.db.select().from(recommendations).where(or(between(uid, viewer.uid), between(viewer.uid, uid))).get() !== undefined
}

/** The names of the chosen options, followed by the member's own text. */
export const choiceText = (choices: typeof resourceOptions, values = '', other = '') => [...namesOf(choices, idsIn(values)), other].filter(Boolean).join('、')

export function cardView(data: Data, viewer: Member | undefined, member: Member): CardView {
  const { uid, avatar, nickname } = member
  const card = data.find(businessCards, { uid })
  // Compared with undefined first, since a visitor has no uid to look up.
  const isFriend = viewer !== undefined && findFriendship(data, viewer.uid, uid) !== undefined
  const isTrusted = sharesWechatWith(data, uid, viewer)
  const { talk_private, validation_apply } = memberSettingsOf(data, uid)
  // The WeChat fields are blanked rather than left out, so the shape is the same for every viewer.
  // `||` lets an empty introduction fall back to the bio, while `?.` and `??` cover a missing
  // card.
  return {
    uid,
    avatar,
    nickname,
    level_name: rightsOf(member).title,
    wechat_id: isTrusted ? member.msn : '',
    wechat_qrcode: isTrusted ? member.wechat_qrcode : '',
    hello_wechat: data.find(cooperationTargets, { uid })?.target.hello_wechat ?? '',
    bio: card?.self_intro || member.bio,
    provide_res: choiceText(resourceOptions, card?.resource_provided_tags, card?.provide_other),
    need_res: choiceText(resourceOptions, card?.resource_needed_tags, card?.need_other),
    coop_mode: choiceText(cooperationOptions, card?.cooperation_way_tags, card?.mode_other),
    history: card?.history_achievement ?? '',
    history_imgs: card?.achievement_images.map(attachmentUrl) ?? [],
    benefits: card?.benefits ?? '',
    friend_status: isFriend,
    is_friend: isFriend,
    accept_private: talk_private === 1,
    validation_apply: validation_apply === 1,
    authenticated: isRealNameVerified(data, uid),
  }
}

export function countView(data: Data, { uid }: Member) {
  // The database adds the one itself, so simultaneous views don't overwrite each other's count.
  // For members outside the pool no row matches and nothing happens.
  data.db.update(cardPool).set({ views: sql`${cardPool.views} + 1` }).where(eq(cardPool.uid, uid)).run()
}
