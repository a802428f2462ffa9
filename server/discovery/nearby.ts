/*
 * Finds the members whom the caller may see near a position and turns them into a filtered, sorted
 * page with distances. The query applies the rules on visibility and returns all matches unsorted;
 * distance and online state are added in memory, and only then is the list sorted and cut to a
 * page. The ranking by distance uses the same query and distance text, so changes to either show
 * up there too.
 */
import { and, eq, getTableColumns, isNull, ne, notInArray, or } from 'drizzle-orm'
import type { NearbyMember, NearsReply } from '../../src/components/members/nears/nears.dto'
import { attachmentUrl } from '../base/addresses'
import type { Coordinates } from '../base/coordinates'
import { distance, coordinatesOf } from '../base/coordinates'
import { occupations } from '../data/groupCategories'
import { whereFindable, members, memberSettings } from '../data/members'
import { nearbyProfiles, nearbyReviews, positions } from '../data/nearby'
import { blockedOrBlocking } from '../data/relations'
import type { Call } from '../routing'
import { text, whole } from '../routing'

const PAGE_SIZE = 15

/** The age in years; 0 if the birth year is unknown. */
export const ageOf = (birthyear: number, birthmonth: number, birthday: number) => {
  const today = new Date()
  // Takes off a year until the birthday is reached: born on 5 March 1990, a member is 33 on 4
  // March 2024 and 34 a day later. Months from Date start at 0, hence the + 1.
  const isBefore = today.getMonth() + 1 < birthmonth || (today.getMonth() + 1 === birthmonth && today.getDate() < birthday)
  return birthyear ? today.getFullYear() - birthyear - Number(isBefore) : 0
}

/**
 * 0.8 km gives "1公里内" and 3.6 km gives "约4公里".
 */
export const distanceText = (km: number) => km <= 1 ? '1公里内' : `约${Math.round(km)}公里`

/** Members with a position, without those who are hidden, blocked or taken down by a reviewer. */
export function findableMembers({ data, member }: Call) {
  const uid = member?.uid ?? 0
  // A review with a status other than 1 only withholds the profile: the left join then gives null
  // and the member is listed with their account data. `isHidden` removes the member altogether.
  // Moving the review condition into the `where` would drop members whose profile isn't approved.
  return data.db.select({ member: members, place: getTableColumns(positions), profile: nearbyProfiles })
    .from(positions)
    .innerJoin(members, eq(members.uid, positions.uid))
    .leftJoin(nearbyReviews, eq(nearbyReviews.uid, positions.uid))
    .leftJoin(nearbyProfiles, and(eq(nearbyProfiles.uid, positions.uid), or(isNull(nearbyReviews.uid), eq(nearbyReviews.status, 1))))
    .leftJoin(memberSettings, eq(memberSettings.uid, positions.uid))
    .where(and(whereFindable, or(isNull(nearbyReviews.uid), eq(nearbyReviews.isHidden, false)), ne(members.uid, uid), notInArray(members.uid, blockedOrBlocking(data, uid))))
    .all()
}

type Found = ReturnType<typeof findableMembers>[number]

function nearbyMember({ member, profile }: Found, online: boolean, km: number): NearbyMember {
  // The profile's values override those of the account; spreading a null profile changes nothing.
  const { uid, nickname, avatar, gender, birthyear, birthmonth, birthday } = { ...member, ...profile }
  return {
    url: `member/index?uid=${uid}`,
    cover: profile?.cover ? attachmentUrl(profile.cover) : '',
    avatar,
    pics: profile?.pics.map(attachmentUrl) ?? [],
    extra: '',
    nickname,
    gender,
    online,
    occupation: profile?.occupation ?? '',
    age: ageOf(birthyear, birthmonth, birthday),
    profiles: [distanceText(km), ...profile?.height ? [`${profile.height}cm`] : []],
  }
}

/** The stored position of a member; visitors send theirs with the request. */
const positionOf = ({ data, member, params }: Call): Coordinates | undefined => member ? data.find(positions, { uid: member.uid }) : coordinatesOf(params.lat, params.lng)

/** A page of members nearby, filtered and sorted as requested. */
export function nearbyPage(call: Call): NearsReply {
  const { data, params } = call
  const here = positionOf(call)
  // Anything but 1 or 2 becomes 0, which turns the filter off and is also what the reply reports.
  const gender = [1, 2].find(gender => gender === whole(params.gender)) ?? 0
  const tags = Array.isArray(params.tags) ? params.tags.map(text) : []
  const order = text(params.order)

  // Without a position the list is empty, so `here!` is never evaluated as undefined. The
  // requested order comes first, then distance, then uid; the last keeps members at equal
  // distances in a fixed order, so that they don't move between pages.
  const found = (here ? findableMembers(call) : [])
    .map(one => ({ ...one, online: data.isOnline(one.member.uid), km: distance(here!, one.place) }))
    .filter(({ member, profile }) => (!gender || (profile ?? member).gender === gender) && (!tags.length || tags.includes(profile?.occupation ?? '')))
    .sort((one, other) => (order === 'online' ? Number(other.online) - Number(one.online) : order === 'new' ? other.member.uid - one.member.uid : 0)
      || one.km - other.km || one.member.uid - other.member.uid)
  const start = (Math.max(1, whole(params.page)) - 1) * PAGE_SIZE
  return {
    members: found.slice(start, start + PAGE_SIZE).map(one => nearbyMember(one, one.online, one.km)),
    occupations: occupations.map(({ name, children }) => ({ title: name, tags: children.map(({ name }) => name) })),
    gender,
    hasPosition: here !== undefined,
  }
}
