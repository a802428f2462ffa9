import { index, integer, real, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { Coordinates } from '../base/coordinates'

/** Positions of members who can be found nearby, rounded by `roundCoordinates`. */
export const positions = sqliteTable('positions', {
  uid: integer().primaryKey(),
  lat: real().notNull(),
  lng: real().notNull(),
})

/** Members' profiles for people nearby. */
export const nearbyProfiles = sqliteTable('nearby_profiles', {
  uid: integer().primaryKey(),
  nickname: text().notNull(),
  occupation: text().notNull().default(''),
  gender: integer().notNull().default(0),
  birthyear: integer().notNull().default(0),
  birthmonth: integer().notNull().default(0),
  birthday: integer().notNull().default(0),
  /** cm */
  height: integer().notNull().default(0),
  /** kg */
  weight: integer().notNull().default(0),
  /** paths of uploads */
  cover: text().notNull().default(''),
  pics: text({ mode: 'json' }).$type<string[]>().notNull().default([]),
})

/** Reviews of the saved profiles. A profile without a review counts as approved. */
export const nearbyReviews = sqliteTable('nearby_reviews', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  /** 0 waiting, 1 approved, -1 taken down, -2 removed from the list; only approved profiles are shown */
  status: integer().notNull().default(0),
  /** hides the member until a profile is approved again */
  isHidden: integer({ mode: 'boolean' }).notNull().default(false),
}, table => [index('nearby_reviews_uid').on(table.uid)])

/**
 * Rounds to a hundredth of a degree, about a kilometre, so that nobody can locate a member more exactly by asking from
 * many made-up positions.
 */
export function roundCoordinates({ lat, lng }: Coordinates): Coordinates {
  return { lat: Math.round(lat * 100) / 100, lng: Math.round(lng * 100) / 100 }
}

export const tables = [positions, nearbyProfiles, nearbyReviews]
