import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { Data } from '../base/database'
import { defaultsOf } from '../base/defaultsOf'

const textList = () => text({ mode: 'json' }).$type<string[]>().notNull().default([])

/** Values of options in cardChoices.ts, joined by ",". */
const optionValues = () => text().notNull().default('')

/** Members' business cards. The columns have the names of the app's fields. */
export const businessCards = sqliteTable('business_cards', {
  uid: integer().primaryKey(),
  /** titles of identities, joined by "," */
  occupation: text().notNull().default(''),
  /** tags of those identities */
  tags: textList(),
  /** paths of uploads */
  cover: text().notNull().default(''),
  pics: textList(),
  /** joined by ",", like the one below */
  lookingfor: text().notNull().default(''),
  interest: text().notNull().default(''),
  /** codes of categories */
  occupation_categories: textList(),
  industry_categories: textList(),
  resideprovince: text().notNull().default(''),
  residecities: textList(),
  residedists: textList(),
  /** JSON text of a name and an address, as the member wrote them */
  brand_link: text().notNull().default(''),
  resource_provided_tags: optionValues(),
  resource_needed_tags: optionValues(),
  cooperation_way_tags: optionValues(),
  self_intro: text().notNull().default(''),
  provide_other: text().notNull().default(''),
  need_other: text().notNull().default(''),
  mode_other: text().notNull().default(''),
  history_achievement: text().notNull().default(''),
  /** paths of uploads */
  achievement_images: textList(),
  benefits: text().notNull().default(''),
})

type BusinessCard = typeof businessCards.$inferSelect

const emptyCard = defaultsOf(businessCards)

export const businessCardOf = (data: Data, uid: number): BusinessCard => data.find(businessCards, { uid }) ?? { ...emptyCard, uid }

export function replaceBusinessCard(data: Data, card: typeof businessCards.$inferInsert & { uid: number }) {
  data.remove(businessCards, { uid: card.uid })
  data.add(businessCards, card)
}

export const tables = [businessCards]
