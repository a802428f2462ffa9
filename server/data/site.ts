import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { Data } from '../base/database'

/** The settings of the site, in a single row. */
export const site = sqliteTable('site', {
  id: integer().primaryKey(),
  /** apps reload their configuration when this changes */
  releasedate: integer().notNull().default(1),
  closesystem: integer({ mode: 'boolean' }).notNull().default(false),
  /** the first page for visitors: pictures ("splash"), or one of the feeds with tabs below it */
  welcome: text({ enum: ['splash', 'moment', 'nearby', 'mall'] }).notNull().default('splash'),
  /** the home page's tabs, separated by commas */
  tabs: text().notNull().default('dialogs,contacts,more,moment,mine'),
  /** the app loads the contacts page by page */
  contactsVirtualList: integer({ mode: 'boolean' }).notNull().default(false),
  /** all adverts, and rewarded videos */
  adverts: integer({ mode: 'boolean' }).notNull().default(true),
  /** also popups on the home page and in chats, and a banner above the conversations */
  loudAdverts: integer({ mode: 'boolean' }).notNull().default(false),
  /** only members with a verified name are rewarded for videos */
  videosNeedRealname: integer({ mode: 'boolean' }).notNull().default(false),
  /** only the advert service reports the videos of the reward feed; otherwise the phone also requests its points */
  settlesByCallback: integer({ mode: 'boolean' }).notNull().default(false),
  /** the reward feed has a button that rewards without a video */
  debugsRewards: integer({ mode: 'boolean' }).notNull().default(false),
  /** the number of screenshots that prove adding somebody in WeChat: 1 or 2 */
  addScreenshots: integer().notNull().default(1),
  /** the site's fee for red packets to a single member, in percent */
  redpacketFee: integer().notNull().default(0),
  closetext: text().notNull().default('系统正在维护，请稍后再来'),
})

export const tables = [site]

export const siteOf = (data: Data) => data.find(site, { id: 1 })!

type Site = typeof site.$inferSelect

/** Settings that are part of the app's configuration, so that changing them must also change `releasedate`. */
const configurationFields = ['closesystem', 'closetext', 'welcome'] as const

export function changeSite(data: Data, changes: Partial<Site>) {
  const known = siteOf(data)
  const isRelease = configurationFields.some(name => name in changes && changes[name] !== known[name])
  return data.change(site, { id: 1 }, { ...isRelease && { releasedate: known.releasedate + 1 }, ...changes })
}
