import { fnv1a32 } from './contactsCompact'

/** Installations call the stars differently; the first of these that is there counts, even when it is 0. */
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

const MOST_STARS = 20

export function userStarLevel(user: StarFields): number {
  const stars = Math.trunc(Number(starFields.map(field => user[field]).find(value => value !== undefined && value !== null)))
  return stars > 0 ? Math.min(stars, MOST_STARS) : 0
}

interface Ranked {
  uid: number
  /** see `userStarLevel` */
  stars: number
  /** The member's card is being shown around. */
  isExposed: boolean
}

/** Whoever stands equal comes in an order of chance that holds for one seed. */
export const rankNoStarTieKey = (uid: number, seed: string) => fnv1a32(`${uid}@${seed}`)

/** First who has paid to be seen, then by stars, then the rest. Server and phone order alike, so that rows stay where they are. */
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
