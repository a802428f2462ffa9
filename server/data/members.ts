import { randomUUID } from 'node:crypto'
import { and, eq, isNull, or } from 'drizzle-orm'
import { index, integer, primaryKey, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'
import { staticUrl } from '../base/addresses'
import type { Data } from '../base/database'
import { defaultsOf } from '../base/defaultsOf'

export const members = sqliteTable('members', {
  uid: integer().primaryKey(),
  mobile: text().notNull().default(''),
  /** calling code of the mobile number */
  regcode: text().notNull().default('86'),
  /** the public account number, which members can also sign in with */
  userid: text().notNull().default(''),
  /** a hash; empty for members who only sign in through another provider */
  password: text().notNull().default(''),
  nickname: text().notNull(),
  avatar: text().notNull().default(staticUrl('avatars/default.svg')),
  /** 0 not given, 1 male, 2 female */
  gender: integer().notNull().default(0),
  groupid: integer().notNull().default(1),
  /** when the paid member group ends, in seconds; 0 for never */
  vipexpire: integer().notNull().default(0),
  msn: text().notNull().default(''),
  wechat_qrcode: text().notNull().default(''),
  bio: text().notNull().default(''),
  email: text().notNull().default(''),
  /** the member's circle in networkCircles.ts, 0 for none */
  crowd: integer().notNull().default(0),
  /** identifies the member to others on the socket, in place of the secret signature */
  alias: text().notNull().$defaultFn(randomUUID),
  banned: integer({ mode: 'boolean' }).notNull().default(false),
  birthyear: integer().notNull().default(0),
  birthmonth: integer().notNull().default(0),
  birthday: integer().notNull().default(0),
  resideprovince: text().notNull().default(''),
  residecity: text().notNull().default(''),
  residedist: text().notNull().default(''),
  /** the uid of the member's inviter, 0 for nobody */
  inviter: integer().notNull().default(0),
  /** why the member wants to close the account, otherwise empty; blocks the account until an administrator decides */
  cancellation: text().notNull().default(''),
  /** the time of registration in seconds; 0 when unknown */
  regtime: integer().notNull().default(0),
}, table => [
  index('members_mobile').on(table.mobile),
  index('members_userid').on(table.userid),
  index('members_alias').on(table.alias),
])

/** Settings of members who have changed any. The columns have the names of the app's fields. */
export const memberSettings = sqliteTable('member_settings', {
  uid: integer().primaryKey(),
  remind_voice: integer().notNull().default(1),
  remind_vibrate: integer().notNull().default(1),
  post_center: integer().notNull().default(0),
  talk_private: integer().notNull().default(1),
  validation_apply: integer().notNull().default(1),
  allow_search: integer().notNull().default(1),
  album_open: integer().notNull().default(1),
  show_in_crowd: integer().notNull().default(1),
  language: text().notNull().default('zh'),
  recommend: integer({ mode: 'boolean' }).notNull().default(true),
  teenager: integer().notNull().default(0),
  auto_join_group: integer().notNull().default(1),
  /** null until the member has chosen one */
  text_size: text(),
  albumbgurl: text().notNull().default(''),
})

/** A condition for queries: the member is neither banned nor about to close the account. */
export const whereActive = and(eq(members.banned, false), eq(members.cancellation, ''))!

/** A condition for queries: strangers may find the member. Needs a left join with `memberSettings`. */
export const whereFindable = and(whereActive, or(isNull(memberSettings.uid), eq(memberSettings.allow_search, 1)))!

/** Hashes of the passwords that end the teenager mode. */
export const teenagerPasswords = sqliteTable('teenager_passwords', {
  uid: integer().primaryKey(),
  hash: text().notNull(),
})

/** Accounts of other providers that are bound to members. */
export const providerAccounts = sqliteTable('provider_accounts', {
  /** "weixin", "qq" or "sinaweibo" for signing in, "wxapp" for the mini program, "account" for the public account */
  provider: text().notNull(),
  openId: text().notNull(),
  uid: integer().notNull(),
  nickname: text().notNull(),
  avatar: text().notNull(),
}, table => [
  primaryKey({ columns: [table.provider, table.openId] }),
  uniqueIndex('provider_accounts_uid_provider').on(table.uid, table.provider),
])

/** Seconds that members have spent, by activity. */
export const activities = sqliteTable('activities', {
  uid: integer().notNull(),
  type: text().notNull(),
  seconds: integer().notNull().default(0),
}, table => [primaryKey({ columns: [table.uid, table.type] })])

export type Member = typeof members.$inferSelect

export type MemberSettings = typeof memberSettings.$inferSelect

export type ProviderAccount = Omit<typeof providerAccounts.$inferSelect, 'uid'>

export const tables = [members, memberSettings, teenagerPasswords, providerAccounts, activities]

export const findMember = (data: Data, uid: number) => data.find(members, { uid })

/** The same as `whereActive` for one member. */
export const isActive = ({ banned, cancellation }: Member) => !banned && !cancellation

/**
 * Returns the member unless they are banned or about to close the account. Call it before the server acts for a member
 * or shows their offers.
 */
export function activeMember(data: Data, uid: number): Member | undefined {
  const member = findMember(data, uid)
  return member && isActive(member) ? member : undefined
}

export const changeMember = (data: Data, { uid }: Member, changes: Partial<Member>) => data.change(members, { uid }, changes)

const defaultSettings = defaultsOf(memberSettings)

export const memberSettingsOf = (data: Data, uid: number): MemberSettings => data.find(memberSettings, { uid }) ?? { ...defaultSettings, uid }

/** Whether friends can add the member to a group directly instead of sending an invitation. */
export const joinsGroupsDirectly = (data: Data, uid: number) => memberSettingsOf(data, uid).auto_join_group === 1

export const changeSettings = (data: Data, uid: number, changes: Partial<MemberSettings>) =>
  data.db.insert(memberSettings).values({ ...changes, uid }).onConflictDoUpdate({ target: memberSettings.uid, set: changes }).run()

export const providerAccountsOf = (data: Data, uid: number): ProviderAccount[] => data.rows(providerAccounts, { uid })

export function findAccountOwner(data: Data, { provider, openId }: ProviderAccount): Member | undefined {
  const account = data.find(providerAccounts, { provider, openId })
  return account && findMember(data, account.uid)
}

/** Replaces an earlier account of the same provider. */
export function bindProviderAccount(data: Data, uid: number, account: ProviderAccount) {
  data.remove(providerAccounts, { uid, provider: account.provider })
  data.add(providerAccounts, { ...account, uid })
}
