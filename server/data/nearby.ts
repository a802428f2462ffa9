import type { Coordinates } from '../base/coordinates'
import { index, integer, real, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Where members who may be found nearby are. Never more exact than `coarse`. */
export const positions = sqliteTable('positions', {
  uid: integer().primaryKey(),
  lat: real().notNull(),
  lng: real().notNull(),
})

/** What members nearby see of each other beside the avatar. */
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

/** What reviewers think of a profile, as it was last saved. One from before there were reviews has none and stands. */
export const nearbyReviews = sqliteTable('nearby_reviews', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  /** 0 waiting, 1 approved, -1 taken down, -2 out of the list; only an approved one is shown */
  status: integer().notNull().default(0),
  /** Nobody finds the member until a profile is approved again. */
  isHidden: integer({ mode: 'boolean' }).notNull().default(false),
}, table => [index('nearby_reviews_uid').on(table.uid)])

/**
 * To a hundredth of a degree, about a kilometre. Whoever asks from many made-up places learns no more about where
 * somebody is.
 */
export function roundCoordinates({ lat, lng }: Coordinates): Coordinates {
  return { lat: Math.round(lat * 100) / 100, lng: Math.round(lng * 100) / 100 }
}

export const tables = [positions, nearbyProfiles, nearbyReviews]
