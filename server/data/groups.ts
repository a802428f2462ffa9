import type { Data } from '../database'
import { eq } from 'drizzle-orm'
import { index, integer, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'
import { staticUrl } from '../addresses'
import { declare } from './declared'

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
}, table => [
  uniqueIndex('group_members_gid_uid').on(table.gid, table.uid),
  index('group_members_uid').on(table.uid),
])

export type Group = typeof groups.$inferSelect
export type GroupMember = typeof groupMembers.$inferSelect

const sampleGroups = () => [
  {
    id: 101,
    uid: 1,
    name: '周末爬山',
    pic: staticUrl('groups/101.svg'),
    description: '每两周一次，慢慢走，不赶路',
    notice: '本周六早上七点半在植物园南门集合，记得带水和外套。',
    noticedate: 1,
    tags: '户外',
  },
  {
    id: 102,
    uid: 4,
    name: '春风里邻居互助群',
    pic: staticUrl('groups/102.svg'),
    description: '拼单、借工具、找猫，有事说一声',
    tags: '邻里,生活',
  },
]

export const sampleGroupMembers = () => [
  ...[1, 2, 3].map(uid => ({ gid: 101, uid })),
  { gid: 102, uid: 4 },
  { gid: 102, uid: 1, manager: true },
  ...[2, 3, 5, 6, 7].map(uid => ({ gid: 102, uid })),
]

export const groupTables = [declare(groups, sampleGroups), declare(groupMembers, sampleGroupMembers)]

export const findGroup = (data: Data, id: number) => data.find(groups, { id })

export const findGroupMember = (data: Data, gid: number, uid: number) => data.find(groupMembers, { gid, uid })

/** In the order in which they joined. */
export function membersOf(data: Data, gid: number, limit = -1): GroupMember[] {
  return data.db.select().from(groupMembers).where(eq(groupMembers.gid, gid)).orderBy(groupMembers.id).limit(limit).all()
}

export const isFounder = (group: Group, uid: number) => group.uid === uid

/** The founder manages too. */
export const isManager = (data: Data, group: Group, uid: number) => isFounder(group, uid) || (findGroupMember(data, group.id, uid)?.manager ?? false)
