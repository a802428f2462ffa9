/*
 * Sells advert packages and delivers the friends they include. `packageFor` checks the choice
 * before the order, `placeAdvert` creates the advert once it is paid, and `allocateFriends` later
 * fills its contacts from the card pool. The `filters` column carries the state between the last
 * two: while it is set, the allocation is pending, and null means that it is done or that the
 * package had no contacts.
 */
import { and, eq, isNotNull, ne, notInArray, sql } from 'drizzle-orm'
import type { PackageEntry } from '../../src/page-advertiser/advertiser.dto'
import type { Data } from '../base/database'
import { now } from '../base/dates'
import type { FriendFilters } from '../data/advertising'
import { adverts } from '../data/advertising'
import { labelledFriends } from '../data/labels'
import type { Member } from '../data/members'
import { members, memberSettingsOf, whereActive } from '../data/members'
import { cardPool } from '../data/recommendations'
import { blockedOrBlocking, friendships } from '../data/relations'
import { memberGroups, rightsOf } from '../members/memberGroups'
import { offerFriendship } from '../members/relations'
import { Refusal } from '../routing'

interface Package {
  id: number
  name: string
  cents: number
  exposure: number
  /** number of new contacts */
  leads: number
  /** id of the lowest member group that may buy it */
  least: number
}

/** Orders take the price from this list, never from the request. */
const packages: Package[] = [
  { id: 1, name: '体验投放', cents: 9900, exposure: 1000, leads: 0, least: 0 },
  { id: 2, name: '基础投放', cents: 19_800, exposure: 3000, leads: 5, least: 0 },
  { id: 3, name: '进阶投放', cents: 59_800, exposure: 12_000, leads: 20, least: 2 },
  { id: 4, name: '旗舰投放', cents: 199_800, exposure: 50_000, leads: 60, least: 3 },
]

/**
 * Prices leave the server in yuan: 9900 cents become 99.
 */
export const offeredPackages = (): PackageEntry[] => packages.map(({ id, name, cents, exposure, leads, least }) => ({
  id: String(id),
  name,
  exposure,
  fans_num: leads,
  price: cents / 100,
  minimum_purchase_level: least,
  minimum_purchase_level_text: memberGroups[least]?.title ?? '',
}))

export function packageFor(member: Member, id: number): Package {
  const found = packages.find(one => one.id === id)
  if (!found)
    throw new Refusal('套餐不存在')
  // Group ids are compared as ranks, so a higher id must mean a higher group. Package 3 needs
  // group 2 or above.
  if (rightsOf(member).groupid < found.least)
    throw new Refusal('当前会员等级不足，暂时不能选择该套餐')
  return found
}

export interface AdvertGoods {
  package: number
  node: number
  filters: FriendFilters | null
}

/** Starts the advert of a paid package. */
export function placeAdvert(data: Data, uid: number, cents: number, { package: id, node, filters }: AdvertGoods) {
  const bought = packages.find(one => one.id === id)
  if (!bought)
    throw new Refusal('该套餐已下架')
  const { name, exposure, leads } = bought
  // Without leads the filters are dropped, otherwise the advert would wait for an allocation that
  // has nothing to give.
  data.add(adverts, { uid, name, node, cents, exposure, leads, filters: leads ? filters : null, addtime: now() })
}

/** The oldest advert whose new contacts have yet to be allocated. */
export const pendingAdvert = (data: Data, uid: number) =>
  data.db.select().from(adverts).where(and(eq(adverts.uid, uid), isNotNull(adverts.filters))).orderBy(adverts.id).get()

/**
 * A filter that is empty or 0 lets everybody through; those that are set must all match.
 */
function fits(member: Member, { crowd, ages, gender, province, city, dist }: FriendFilters): boolean {
  // Uses the years alone, so before the birthday the age is one too high. A birth year of 0 would
  // give an age of some two thousand, which is why `fits` requires a positive one when ages are
  // filtered.
  const age = new Date().getFullYear() - member.birthyear
  return (!crowd || member.crowd === crowd)
    && (!gender || member.gender === gender)
    && (!ages || (member.birthyear > 0 && age >= ages[0] && age <= ages[1]))
    && (!province || member.resideprovince === province)
    && (!city || member.residecity === city)
    && (!dist || member.residedist === dist)
}

/**
 * Allocates the new contacts of an advert, once: members of the card pool who accept friends without a request, those
 * who match the filters first. Contacts that are still missing are offered as tasks, see addRewards.ts.
 */
export function allocateFriends(data: Data, me: Member, id: number) {
  // The uid keeps members from allocating the advert of somebody else.
  const advert = data.find(adverts, { id, uid: me.uid })
  if (!advert?.filters)
    return
  const { filters, leads, found } = advert
  // Not run here: it becomes a subquery that excludes the member's present friends.
  const known = data.db.select({ uid: friendships.fuid }).from(friendships).where(eq(friendships.uid, me.uid))
  const strangers = data.db.select({ member: members }).from(cardPool).innerJoin(members, eq(members.uid, cardPool.uid))
    .where(and(ne(members.uid, me.uid), whereActive, notInArray(members.uid, known), notInArray(members.uid, blockedOrBlocking(data, me.uid))))
    .orderBy(sql`random()`).all().map(({ member }) => member)
    .filter(({ uid }) => !memberSettingsOf(data, uid).validation_apply)
  // The filters are a preference, not a condition. With 5 leads and 3 matching strangers, those 3
  // come first and 2 others fill up the rest.
  const chosen = [...strangers.filter(one => fits(one, filters)), ...strangers.filter(one => !fits(one, filters))].slice(0, leads - found)
  // Counts the members for whom the friendship came about, so `found` doesn't include those who
  // fell through.
  const added = chosen.filter(peer => offerFriendship(data, me, peer))
  // Drizzle throws on an insert without values, so an empty list has to be skipped.
  if (filters.label && added.length)
    data.db.insert(labelledFriends).values(added.map(({ uid }) => ({ label: filters.label, fuid: uid }))).onConflictDoNothing().run()
  // Clearing the filters ends the allocation even if too few were found. The gap between `leads`
  // and `found` then feeds the reward tasks.
  data.change(adverts, { id }, { filters: null, found: found + added.length })
}
