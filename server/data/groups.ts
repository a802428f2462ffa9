import { and, count, desc, eq, or } from 'drizzle-orm'
import { index, integer, primaryKey, real, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'
import type { ShortcutMenuItem } from '../../src/page-dialog/index/menus/chatMenus.dto'
import type { GroupFloatIcon } from '../../src/shared/groups/floatIcon'
import type { Data } from '../base/database'
import { now } from '../base/dates'

export const groups = sqliteTable('groups', {
  id: integer().primaryKey(),
  /** the founder */
  uid: integer().notNull(),
  name: text().notNull(),
  pic: text().notNull().default(''),
  description: text().notNull().default(''),
  notice: text().notNull().default(''),
  /** a new value with every change of the notice */
  noticedate: integer().notNull().default(0),
  /** joined by "," */
  tags: text().notNull().default(''),
  province: text().notNull().default(''),
  city: text().notNull().default(''),
  dist: text().notNull().default(''),
  address: text().notNull().default(''),
  /** latitude and longitude joined by "," */
  position: text().notNull().default(''),
  /** who may join: 0 everybody, 1 of the same city, 2 of the same district, 3 of the same province */
  localjoin_mode: integer().notNull().default(0),
  allowjoin: integer({ mode: 'boolean' }).notNull().default(true),
  joinaudit: integer({ mode: 'boolean' }).notNull().default(false),
  /** cents */
  fee: integer().notNull().default(0),
  /** flow tickets that the founder gives to each member who pays to join */
  gift_credit1: integer().notNull().default(0),
  /** the inviter's share of the fee in percent, null for the site's default */
  commission_rate: real(),
  /** an address, like `pic` */
  description_img: text().notNull().default(''),
  /** false: only the founder and the managers can write */
  allowpost: integer({ mode: 'boolean' }).notNull().default(true),
  protective: integer({ mode: 'boolean' }).notNull().default(false),
  /** invited friends join without confirmation, if their settings allow it */
  auto_invite_join: integer({ mode: 'boolean' }).notNull().default(false),
  ishide: integer({ mode: 'boolean' }).notNull().default(true),
  welcome: text().notNull().default(''),
  /** minutes between two welcome messages */
  welcome_interval: integer().notNull().default(0),
  /** when the last welcome message was sent, in seconds */
  welcomed: integer().notNull().default(0),
  industry: integer().notNull().default(0),
  category: integer().notNull().default(0),
  float_icon: text({ mode: 'json' }).$type<GroupFloatIcon>(),
  /** the buttons above the message editor, as a manager has arranged them; null for the default */
  menu: text({ mode: 'json' }).$type<ShortcutMenuItem[]>(),
  /** until when material library, points and courses are paid for, in seconds */
  tools_until: integer().notNull().default(0),
  course_share_access: integer().notNull().default(2),
  /** messages a day of an ordinary member, 0 for no limit */
  normal_user_post_limit: integer().notNull().default(0),
  mute_schedule_enabled: integer({ mode: 'boolean' }).notNull().default(false),
  /** minutes after midnight */
  mute_schedule_start: integer().notNull().default(0),
  mute_schedule_end: integer().notNull().default(360),
  /** listed in the public directory until `exposed_until` */
  isExpose: integer({ mode: 'boolean' }).notNull().default(false),
  /** seconds: the end of the paid listing, the last refresh, and the end of the pinning */
  exposed_until: integer().notNull().default(0),
  refreshed: integer().notNull().default(0),
  top_time: integer().notNull().default(0),
})

export const groupMembers = sqliteTable('group_members', {
  id: integer().primaryKey(),
  gid: integer().notNull(),
  uid: integer().notNull(),
  /** the member's nickname in this group, empty for the usual one */
  nickname: text().notNull().default(''),
  manager: integer({ mode: 'boolean' }).notNull().default(false),
  /** 0 not muted, 1 muted permanently, otherwise the end of the mute in seconds */
  notalking: integer().notNull().default(0),
  /** the member who has invited them, 0 for nobody */
  inviter: integer().notNull().default(0),
  invite_source: text({ enum: ['link', 'scan', 'friend'] }).notNull().default('link'),
  /** seconds */
  jointime: integer().notNull().$defaultFn(now),
}, table => [
  uniqueIndex('group_members_gid_uid').on(table.gid, table.uid),
  index('group_members_uid').on(table.uid),
])

/** Each member's latest application to join a group. */
export const groupApplications = sqliteTable('group_applications', {
  id: integer().primaryKey(),
  gid: integer().notNull(),
  uid: integer().notNull(),
  content: text().notNull(),
  status: integer().notNull().default(0),
  /** why it was refused */
  remark: text().notNull().default(''),
  inviter: integer().notNull().default(0),
  invite_source: text({ enum: ['link', 'scan'] }).notNull().default('link'),
  /** seconds */
  addtime: integer().notNull(),
}, table => [uniqueIndex('group_applications_gid_uid').on(table.gid, table.uid)])

/** Members who were removed from a group permanently. */
export const groupExclusions = sqliteTable('group_exclusions', {
  gid: integer().notNull(),
  uid: integer().notNull(),
}, table => [primaryKey({ columns: [table.gid, table.uid] })])

/** Members who left a group while muted. The mute continues when they join again. */
export const groupMutes = sqliteTable('group_mutes', {
  gid: integer().notNull(),
  uid: integer().notNull(),
  notalking: integer().notNull(),
}, table => [primaryKey({ columns: [table.gid, table.uid] })])

export type Group = typeof groups.$inferSelect
export type GroupMember = typeof groupMembers.$inferSelect

export const tables = [groups, groupMembers, groupApplications, groupExclusions, groupMutes]

export const findGroup = (data: Data, id: number) => data.find(groups, { id })

export const changeGroup = (data: Data, { id }: Group, changes: Partial<Group>) => data.change(groups, { id }, changes)

export const findGroupMember = (data: Data, gid: number, uid: number) => data.find(groupMembers, { gid, uid })

/** The groups that a member is in, the newest first. */
export const groupsWith = (data: Data, uid: number): Group[] => data.db.select({ group: groups }).from(groupMembers).innerJoin(groups, eq(groups.id, groupMembers.gid))
  .where(eq(groupMembers.uid, uid)).orderBy(desc(groups.id)).all().map(({ group }) => group)

export const isFounder = (group: Group, uid: number) => group.uid === uid

/** Whether the member is the founder or a manager. */
export const isManager = (data: Data, group: Group, uid: number) => isFounder(group, uid) || (findGroupMember(data, group.id, uid)?.manager ?? false)

/** Whether a common group forbids the two to write to each other and to become friends. Managers are exempt. */
export function isContactForbidden(data: Data, one: number, other: number): boolean {
  return data.db.select({ group: groups }).from(groups)
    .innerJoin(groupMembers, and(eq(groupMembers.gid, groups.id), eq(groupMembers.uid, one)))
    .where(eq(groups.protective, true)).all()
    .some(({ group }) => findGroupMember(data, group.id, other) && !isManager(data, group, one) && !isManager(data, group, other))
}

/** The uids of the founder, who comes first, and the managers. */
export const managersOf = (data: Data, { id, uid }: Group) => [uid, ...data.rows(groupMembers, { gid: id, manager: true }).map(member => member.uid)]

/** How many applications the member can decide on, by group. */
export function waitingApplications(data: Data, uid: number): Map<number, number> {
  const rows = data.db.select({ gid: groupApplications.gid, count: count() })
    .from(groupApplications)
    .innerJoin(groups, eq(groups.id, groupApplications.gid))
    .innerJoin(groupMembers, and(eq(groupMembers.gid, groups.id), eq(groupMembers.uid, uid)))
    .where(and(eq(groupApplications.status, 0), or(eq(groups.uid, uid), eq(groupMembers.manager, true))))
    .groupBy(groupApplications.gid)
    .all()
  return new Map(rows.map(row => [row.gid, row.count]))
}

export const countWaitingApplications = (data: Data, uid: number) => [...waitingApplications(data, uid).values()].reduce((sum, count) => sum + count, 0)
