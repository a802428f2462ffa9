/*
 * Produces the pages of a public list of members, with search, region filter and a shuffled order.
 * `candidates` selects in the database who may appear, and `isFromRegion` then filters by place in
 * memory. The remaining members are ordered as a whole before a page is cut, and only those on the
 * page are loaded in full by `crowdUser`. Showing a page also counts as an impression for the
 * members on it, except for the viewer.
 */
import { and, eq, gt, isNull, ne, notInArray, or } from 'drizzle-orm'
import type { CrowdPage, CrowdUser } from '../../src/page-commission/crowd/crowd.dto'
import { finalizeRankUserOrder } from '../../src/shared/crowdOrder'
import { countImpressions } from '../advertising/exposure'
import { containsKeyword } from '../base/containsKeyword'
import type { Data } from '../base/database'
import { now } from '../base/dates'
import { businessCards } from '../data/businessCards'
import { cooperationOptions, resourceOptions } from '../data/cardChoices'
import { exposures } from '../data/exposures'
import { industries } from '../data/groupCategories'
import type { Member } from '../data/members'
import { findMember, whereFindable, members, memberSettings, memberSettingsOf, whereActive } from '../data/members'
import { blockedOrBlocking, findFriendship, follows, followStatus } from '../data/relations'
import { isRealNameVerified } from '../members/identities'
import { paged, pagesOf } from '../paging'
import type { Call } from '../routing'
import { text, whole } from '../routing'
import { choiceText } from './cardView'
import { hasNumber } from './search'

const PAGE_SIZE = 10

/** Members who allow to be listed here and match the search, without those who are blocked on either side. */
function candidates({ data, member, params }: Call) {
  const keyword = text(params.keyword)
  // A category above 0 selects that one; otherwise all members with some category are listed.
  const category = whole(params.cid)
  // The left joins keep members without settings, card or exposure. A missing settings row counts
  // as consent and needs its own test, because comparing null with 0 isn't true in SQL. A number
  // finds only members who also meet `whereFindable`. Sorting by uid gives the later shuffle the
  // same starting order each time.
  return data.db
    .select({
      uid: members.uid,
      home: { province: members.resideprovince, city: members.residecity, dist: members.residedist },
      province: businessCards.resideprovince,
      cities: businessCards.residecities,
      dists: businessCards.residedists,
      stars: exposures.stars,
      until: exposures.until,
      showings: exposures.showings,
    })
    .from(members)
    .leftJoin(memberSettings, eq(memberSettings.uid, members.uid))
    .leftJoin(businessCards, eq(businessCards.uid, members.uid))
    .leftJoin(exposures, eq(exposures.uid, members.uid))
    .where(and(
      category > 0 ? eq(members.crowd, category) : gt(members.crowd, 0),
      whereActive,
      or(isNull(memberSettings.uid), ne(memberSettings.show_in_crowd, 0)),
      member && notInArray(members.uid, blockedOrBlocking(data, member.uid)),
      keyword ? or(containsKeyword(members.nickname, keyword), and(whereFindable, hasNumber(keyword))) : undefined,
    ))
    .orderBy(members.uid)
    .all()
}

type Candidate = ReturnType<typeof candidates>[number]

/** Filters by the region on the card, or by the member's residence if the card names none. */
function isFromRegion({ params }: Call, { home, province, cities, dists }: Candidate): boolean {
  const asked = [params.resideprovince, params.residecity, params.residedist].map(text)
  // Card and residence aren't mixed: once the card names a province, its own cities and districts
  // count, even if they are empty.
  const places = province ? [[province], cities ?? [], dists ?? []] : [[home.province], [home.city], [home.dist]]
  // A card without cities covers the whole province.
  return asked.every((name, level) => !name || places[level]!.includes(name) || (level > 0 && province && !places[level]!.length))
}

function crowdUser(data: Data, viewer: Member | undefined, { uid, stars, isExposed }: { uid: number, stars: number, isExposed: boolean }): CrowdUser {
  // The uid comes from `candidates` in the same call, so the member is taken to exist.
  const { nickname, avatar, gender, bio } = findMember(data, uid)!
  const card = data.find(businessCards, { uid })
  // Two bits: 1 if the viewer follows the member, 2 if the member follows the viewer, 3 for both.
  // A status of 2 gives `is_following` 0 and `is_fan` 1.
  const relation = viewer ? followStatus(data, viewer.uid, uid) : 0
  // The last part of a code is the category itself: "100_101" gives 101 and "2" gives 2.
  const categories = card?.industry_categories.map(code => Number(code.split('_').at(-1))) ?? []
  // Industry names follow the order of `industries`, not of the card, and codes that aren't found
  // there drop out. The numbers with `Number(...)` stand for yes and no.
  return {
    uid,
    nickname,
    avatar,
    gender,
    friend_count: data.count(follows, { fuid: uid }),
    authenticated: Number(isRealNameVerified(data, uid)),
    self_intro: card?.self_intro || bio,
    lookingfor: card?.lookingfor.replaceAll(',', '、') ?? '',
    interest: card?.interest.replaceAll(',', '、') ?? '',
    occupation_tags: card?.occupation_categories.join() ?? '',
    industry_tags: industries.flatMap(industry => [industry, ...industry.children]).filter(({ id }) => categories.includes(id)).map(({ name }) => name).join(),
    resource_provided_tags: choiceText(resourceOptions, card?.resource_provided_tags, card?.provide_other),
    resource_needed_tags: choiceText(resourceOptions, card?.resource_needed_tags, card?.need_other),
    cooperation_way_tags: choiceText(cooperationOptions, card?.cooperation_way_tags, card?.mode_other),
    exposure_star_level: stars,
    has_active_exposure: Number(isExposed),
    is_friend: Number(viewer !== undefined && findFriendship(data, viewer.uid, uid) !== undefined),
    accept_private: memberSettingsOf(data, uid).talk_private,
    is_following: relation & 1,
    is_fan: relation >> 1,
    is_mutual: Number(relation === 3),
    online: Number(data.isOnline(uid)),
  }
}

/** A page of the premium network. The order is random but stable for each `random_seed`. */
export function crowdPage(call: Call): CrowdPage {
  // Read once, so that all candidates are measured against the same moment.
  const time = now()
  // Exposure is active while its end lies ahead or showings remain. Members without an exposure
  // row get 0 stars and count as not exposed.
  const found = candidates(call)
    .filter(candidate => isFromRegion(call, candidate))
    .map(({ uid, stars, until, showings }) => ({ uid, stars: stars ?? 0, isExposed: (until ?? 0) > time || (showings ?? 0) > 0 }))
  // The order covers everybody found, not just one page, so pages requested with the same seed fit
  // together.
  const { list, has_more } = paged(call, pagesOf(finalizeRankUserOrder(found, text(call.params.random_seed))), PAGE_SIZE)
  // Members who come across themselves don't add to their own impressions.
  countImpressions(call, list.map(({ uid }) => uid).filter(uid => uid !== call.member?.uid))
  return { title: '优质人脉', list: list.map(one => crowdUser(call.data, call.member, one)), has_more }
}
