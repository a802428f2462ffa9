import type { Place } from '../base/distance'
import { index, integer, real, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { declare } from '../base/declared'
import { neighbours } from './neighbours'
import { samplePictures } from './samples'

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
export function coarse({ lat, lng }: Place): Place {
  return { lat: Math.round(lat * 100) / 100, lng: Math.round(lng * 100) / 100 }
}

const portraits = samplePictures.filter(({ width, height }) => height > width && height < 2 * width).map(({ file }) => file)

/** Further and further from the lake's shore, all around it. */
function samplePositions() {
  const uids = [2, 3, 4, 5, 6, ...neighbours.map(({ uid }) => uid)]
  return uids.map((uid, index) => ({ uid, ...coarse({ lat: 30.25 + Math.sin(index * 2.4) * index * 0.006, lng: 120.15 + Math.cos(index * 2.4) * index * 0.007 }) }))
}

function sampleProfiles() {
  return neighbours.map(({ uid, ...about }, index) => ({
    uid,
    ...about,
    birthmonth: about.birthyear && 1 + index % 12,
    birthday: about.birthyear && 1 + index,
    height: index % 3 ? 160 + index : 0,
    cover: index % 2 ? '' : portraits[index / 2 % portraits.length]!,
    pics: index % 4 ? [] : [1, 2, 3].map(step => samplePictures[(index + step * 5) % samplePictures.length]!.file),
  }))
}

/** The last ones have just been saved. */
const sampleReviews = () => neighbours.map(({ uid }, index) => ({ uid, status: Number(index < neighbours.length - 3) }))

export const tables = [declare(positions, samplePositions), declare(nearbyProfiles, sampleProfiles), declare(nearbyReviews, sampleReviews)]
