import type { GroupFloatIcon } from '../../src/shared/groups/floatIcon'
import type { ShortcutMenuItem } from '../../src/page-dialog/index/menus/chatMenus.dto'
import type { Data } from '../base/database'
import { and, count, desc, eq, or } from 'drizzle-orm'
import { index, integer, primaryKey, real, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'
import { now } from '../base/dates'

export const groups = sqliteTable('groups', {
  id: integer().primaryKey(),
  /** the founder */
  uid: integer().notNull(),
  name: text().notNull(),
  pic: text().notNull().default(''),
  description: text().notNull().default(''),
  notice: text().notNull().default(''),
  /** changes with the notice */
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
  /** flow tickets that the founder gives each who pays to join */
  gift_credit1: integer().notNull().default(0),
  /** the inviter's percent of the fee, nothing for the site's own rule */
  commission_rate: real(),
  /** an address, like `pic` */
  description_img: text().notNull().default(''),
  /** false: only the founder and the managers write */
  allowpost: integer({ mode: 'boolean' }).notNull().default(true),
  protective: integer({ mode: 'boolean' }).notNull().default(false),
  /** whom a member invites is in at once, if they let friends do so */
  auto_invite_join: integer({ mode: 'boolean' }).notNull().default(false),
  ishide: integer({ mode: 'boolean' }).notNull().default(true),
  welcome: text().notNull().default(''),
  /** minutes in which one welcome serves all newcomers */
  welcome_interval: integer().notNull().default(0),
  /** when the last welcome was said, in seconds */
  welcomed: integer().notNull().default(0),
  industry: integer().notNull().default(0),
  category: integer().notNull().default(0),
  float_icon: text({ mode: 'json' }).$type<GroupFloatIcon>(),
  /** the buttons above the editor, as a manager has arranged them */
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
  /** stands in the public directory, as long as that is paid for */
  isExpose: integer({ mode: 'boolean' }).notNull().default(false),
  /** seconds: until when it is paid for, when it last moved up, until when it stands above the others */
  exposed_until: integer().notNull().default(0),
  refreshed: integer().notNull().default(0),
  top_time: integer().notNull().default(0),
})

export const groupMembers = sqliteTable('group_members', {
  id: integer().primaryKey(),
  gid: integer().notNull(),
  uid: integer().notNull(),
  /** the member's own name in this group, empty when it is the usual one */
  nickname: text().notNull().default(''),
  manager: integer({ mode: 'boolean' }).notNull().default(false),
  /** 0 free to write, 1 silenced for good, else when the silence ends (seconds) */
  notalking: integer().notNull().default(0),
  /** who is credited for this member, 0 for nobody */
  inviter: integer().notNull().default(0),
  invite_source: text({ enum: ['link', 'scan', 'friend'] }).notNull().default('link'),
  /** seconds */
  jointime: integer().notNull().$defaultFn(now),
}, table => [
  uniqueIndex('group_members_gid_uid').on(table.gid, table.uid),
  index('group_members_uid').on(table.uid),
])

/** The last application of each who asked to join. */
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

/** Who was put out of a group for good. */
export const groupExclusions = sqliteTable('group_exclusions', {
  gid: integer().notNull(),
  uid: integer().notNull(),
}, table => [primaryKey({ columns: [table.gid, table.uid] })])

/** Who left while muted: the silence goes on when they come back. */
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

/** The founder manages too. */
export const isManager = (data: Data, group: Group, uid: number) => isFounder(group, uid) || (findGroupMember(data, group.id, uid)?.manager ?? false)

/** A group may keep its members from writing to each other and becoming friends; its managers talk to everybody. */
export function isKeptApart(data: Data, one: number, other: number): boolean {
  return data.db.select({ group: groups }).from(groups)
    .innerJoin(groupMembers, and(eq(groupMembers.gid, groups.id), eq(groupMembers.uid, one)))
    .where(eq(groups.protective, true)).all()
    .some(({ group }) => findGroupMember(data, group.id, other) && !isManager(data, group, one) && !isManager(data, group, other))
}

/** Uids, the founder's first. */
export const managersOf = (data: Data, { id, uid }: Group) => [uid, ...data.rows(groupMembers, { gid: id, manager: true }).map(member => member.uid)]

/** Applications that wait for the member, by the group that they are for. */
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
