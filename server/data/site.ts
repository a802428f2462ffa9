import type { Data } from '../base/database'
import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** One row: what administrators switch. */
export const site = sqliteTable('site', {
  id: integer().primaryKey(),
  /** A different value makes every app reload its configuration. */
  releasedate: integer().notNull().default(1),
  closesystem: integer({ mode: 'boolean' }).notNull().default(false),
  /** what visitors see: pictures, or a feed with tabs below it */
  welcome: text({ enum: ['splash', 'moment', 'nearby', 'mall'] }).notNull().default('splash'),
  /** the home page's tabs, separated by commas */
  tabs: text().notNull().default('dialogs,contacts,more,moment,mine'),
  /** the friends come page by page */
  contactsVirtualList: integer({ mode: 'boolean' }).notNull().default(false),
  /** adverts of every kind, and the videos that members are paid for */
  adverts: integer({ mode: 'boolean' }).notNull().default(true),
  /** also those that pop up over the home page and in chats, and the banner above the conversations */
  loudAdverts: integer({ mode: 'boolean' }).notNull().default(false),
  /** Only who has proved their name is paid for videos. */
  videosNeedRealname: integer({ mode: 'boolean' }).notNull().default(false),
  /** The advert service alone tells the server about videos of the reward feed; otherwise the phone asks for its points. */
  settlesByCallback: integer({ mode: 'boolean' }).notNull().default(false),
  /** The reward feed has a button that pays without a video. */
  debugsRewards: integer({ mode: 'boolean' }).notNull().default(false),
  /** how many pictures prove that somebody was added in WeChat: 1 or 2 */
  addScreenshots: integer().notNull().default(1),
  /** what the site keeps of a red packet for one member, in percent */
  redpacketFee: integer().notNull().default(0),
  closetext: text().notNull().default('系统正在维护，请稍后再来'),
})

export const tables = [site]

export const siteOf = (data: Data) => data.find(site, { id: 1 })!

type Site = typeof site.$inferSelect

/** What every app has in its configuration: a change of it is a new release. */
const configurationFields = ['closesystem', 'closetext', 'welcome'] as const

export function changeSite(data: Data, changes: Partial<Site>) {
  const known = siteOf(data)
  const isRelease = configurationFields.some(name => name in changes && changes[name] !== known[name])
  return data.change(site, { id: 1 }, { ...isRelease && { releasedate: known.releasedate + 1 }, ...changes })
}
