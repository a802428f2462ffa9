import { fnv1a32 } from './contactsCompact'

/** Installations use different fields for the star level. The first one with a value counts, even if it is 0. */
const starFields = [
  'exposure_star_level',
  'main_purchase_star_level',
  'main_star_level',
  'purchase_star_level',
  'display_star_level',
  'star_level',
  'target_star',
  'advertiserStar',
  'adv_level',
] as const

export type StarFields = Partial<Record<typeof starFields[number], unknown>>

const MAX_STARS = 20

export function userStarLevel(user: StarFields): number {
  const stars = Math.trunc(Number(starFields.map(field => user[field]).find(value => value !== undefined && value !== null)))
  return stars > 0 ? Math.min(stars, MAX_STARS) : 0
}

interface Ranked {
  uid: number
  /** see `userStarLevel` */
  stars: number
  /** The member has paid for exposure. */
  isExposed: boolean
}

/** The sort key of equally ranked members: a pseudo-random order that stays the same for one seed. */
export const rankNoStarTieKey = (uid: number, seed: string) => fnv1a32(`${uid}@${seed}`)

/**
 * Sorts members: first those who have paid for exposure, then by stars, then the rest. App and server use the same
 * order, so that rows stay in place.
 */
export function finalizeRankUserOrder<User extends Ranked>(users: User[], seed: string): User[] {
  return users
    .map(user => ({
      user,
      group: user.isExposed ? 0 : user.stars ? 1 : 2,
      key: user.isExposed || !user.stars ? rankNoStarTieKey(user.uid, seed) : 0,
    }))
    .sort((one, other) => one.group - other.group || other.user.stars - one.user.stars || one.key - other.key || (one.key && one.user.uid - other.user.uid))
    .map(({ user }) => user)
}
