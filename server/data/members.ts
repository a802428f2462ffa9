import type { Data } from '../base/database'
import { randomUUID } from 'node:crypto'
import { and, eq, isNull, or } from 'drizzle-orm'
import { index, integer, primaryKey, sqliteTable, text, uniqueIndex } from 'drizzle-orm/sqlite-core'
import { staticUrl } from '../base/addresses'
import { codeUrl } from '../base/codePictures'
import { now } from '../base/dates'
import { declare, defaultsOf } from '../base/declared'
import { hashSample } from '../base/passwords'
import { neighbours } from './neighbours'
import { DISTRIBUTOR } from './sales'
import { trainees } from './trainees'

export const members = sqliteTable('members', {
  uid: integer().primaryKey(),
  mobile: text().notNull().default(''),
  /** calling code of the mobile number */
  regcode: text().notNull().default('86'),
  /** the account number that members show each other; also a name to sign in with */
  userid: text().notNull().default(''),
  /** hashed; empty for who only signs in through another provider */
  password: text().notNull().default(''),
  nickname: text().notNull(),
  avatar: text().notNull().default(staticUrl('avatars/default.svg')),
  /** 0 not given, 1 male, 2 female */
  gender: integer().notNull().default(0),
  groupid: integer().notNull().default(1),
  /** until when the group is paid for, in seconds; 0 without an end */
  vipexpire: integer().notNull().default(0),
  msn: text().notNull().default(''),
  wechat_qrcode: text().notNull().default(''),
  bio: text().notNull().default(''),
  email: text().notNull().default(''),
  /** the circle that the member belongs to, 0 for none */
  crowd: integer().notNull().default(0),
  /** what peers know instead of the socket signature */
  alias: text().notNull().$defaultFn(randomUUID),
  banned: integer({ mode: 'boolean' }).notNull().default(false),
  birthyear: integer().notNull().default(0),
  birthmonth: integer().notNull().default(0),
  birthday: integer().notNull().default(0),
  resideprovince: text().notNull().default(''),
  residecity: text().notNull().default(''),
  residedist: text().notNull().default(''),
  /** uid of who invited the member, 0 for nobody */
  inviter: integer().notNull().default(0),
  /** why the member wants to leave, else empty; nobody signs in while an administrator decides */
  cancellation: text().notNull().default(''),
  /** when the member came, in seconds; 0 before this was kept */
  regtime: integer().notNull().default(0),
}, table => [
  index('members_mobile').on(table.mobile),
  index('members_userid').on(table.userid),
  index('members_alias').on(table.alias),
])

/** One row for each member who has changed any, by the names that the app has for them. */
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
  /** nothing until the member has chosen one */
  text_size: text(),
  albumbgurl: text().notNull().default(''),
})

/** Conditions for queries. Who takes part is neither banned nor about to leave. */
export const takesPart = and(eq(members.banned, false), eq(members.cancellation, ''))!
/** Whom strangers may come across; for queries that join the settings, which not everybody has yet. */
export const mayBeFound = and(takesPart, or(isNull(memberSettings.uid), eq(memberSettings.allow_search, 1)))!

/** Hashed; what leads out of the teenager mode. */
export const teenagerPasswords = sqliteTable('teenager_passwords', {
  uid: integer().primaryKey(),
  hash: text().notNull(),
})

/** Accounts elsewhere that are bound to members. */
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

/** Seconds that members have spent, by what they did. */
export const activities = sqliteTable('activities', {
  uid: integer().notNull(),
  type: text().notNull(),
  seconds: integer().notNull().default(0),
}, table => [primaryKey({ columns: [table.uid, table.type] })])

export type Member = typeof members.$inferSelect
export type MemberSettings = typeof memberSettings.$inferSelect
export type ProviderAccount = Omit<typeof providerAccounts.$inferSelect, 'uid'>

const people = [
  ['林晓雨', 'linxiaoyu', 2, '周末去山里看云'],
  ['陈默', 'chenmo88', 1, '少说话，多做事'],
  ['Amy 周', 'amyzhou', 2, '咖啡、猫和纪录片'],
  ['北岛的鱼', 'beidaoyu', 1, '在海边长大'],
  ['小满', 'xiaoman520', 2, '小得盈满'],
  ['老胡修车', 'laohuxiuche', 1, '修了二十年车，童叟无欺'],
  ['Momo', 'momo_7', 0, ''],
  ['一夜暴富', 'baofu666', 1, '点我领取'],
  ['初来乍到', 'newcomer9', 0, ''],
] as const

/** With a crowd of friends each, see crowd.ts, and the membership that allows for them; their uids end their mobile numbers. */
const sociable = [[40, '方小圆', 'fangxiaoyuan'], [41, '许多朋友', 'xuduopengyou'], [42, '万事通阿珍', 'azhen42']] as const

/** Who belongs to no circle is asked for one in the premium network. */
const withoutCrowd = [1, 3, 9]

/** One whose mobile number is still missing: the app asks for it before anything else. */
const withoutMobile = 9

/** Those who have given their WeChat id, and a picture with its code. */
const onWechat: Record<number, string> = { 2: 'chenmo-wx', 5: 'xiaoman-bake', 6: 'laohu-garage' }

const avatarOf = (uid: number) => staticUrl(`avatars/${uid}.svg`)

let password = ''

function sampleMembers() {
  // Slow on purpose, and the same for each database that a run of tests makes.
  password ||= hashSample('orvane123')
  const crowded = sociable.map(([uid, nickname, userid]) => ({ uid, userid, password, groupid: 2, nickname, mobile: `138000000${uid}`, avatar: staticUrl(`avatars/${uid + 61}.svg`) }))
  return [...people.map(([nickname, userid, gender, bio], index) => {
    const uid = index + 1
    const mobile = uid === withoutMobile ? '' : `1380000000${uid}`
    const msn = onWechat[uid]
    const wechat = msn && { msn, wechat_qrcode: codeUrl(uid) }
    return { uid, userid, password, nickname, mobile, avatar: avatarOf(uid), gender, bio, banned: nickname === '一夜暴富', inviter: uid === 3 ? 1 : 0, crowd: withoutCrowd.includes(uid) ? 0 : uid % 7 + 1, ...wechat }
  }), ...neighbours.map(({ uid, nickname, gender }, index) => ({
    uid,
    nickname,
    gender,
    userid: `orvane${uid}`,
    avatar: staticUrl(`avatars/${uid + 100}.svg`),
    crowd: uid % 7 + 1,
    regtime: now() - (neighbours.length - index) * 400_000,
    inviter: index < 12 ? DISTRIBUTOR : neighbours[0]!.uid,
    resideprovince: '浙江省',
    residecity: '绍兴市',
  })), ...trainees.map(trainee => ({
    ...trainee,
    userid: `orvane${trainee.uid}`,
    avatar: staticUrl(`avatars/${trainee.uid + 60}.svg`),
    regtime: now() - trainee.uid * 100_000,
  })), ...crowded]
}

/** They are friends with whoever wants it. */
const openNeighbours = neighbours.slice(-6).map(({ uid }) => uid)

const sampleAccounts = () => [{ provider: 'account', openId: 'fan-1', uid: 1, nickname: people[0][0], avatar: avatarOf(1) }]

export const tables = [
  declare(members, sampleMembers),
  declare(memberSettings, () => openNeighbours.map(uid => ({ uid, validation_apply: 0 }))),
  declare(teenagerPasswords),
  declare(providerAccounts, sampleAccounts),
  declare(activities),
]

export const findMember = (data: Data, uid: number) => data.find(members, { uid })

/** The same as `takesPart` for one member. */
export const isActive = ({ banned, cancellation }: Member) => !banned && !cancellation

/** Only who takes part. Whatever acts or offers something in a member's name asks here. */
export function activeMember(data: Data, uid: number): Member | undefined {
  const member = findMember(data, uid)
  return member && isActive(member) ? member : undefined
}

export const changeMember = (data: Data, { uid }: Member, changes: Partial<Member>) => data.change(members, { uid }, changes)

const usualSettings = defaultsOf(memberSettings)

export const settingsOf = (data: Data, uid: number): MemberSettings => data.find(memberSettings, { uid }) ?? { ...usualSettings, uid }

/** Whoever doesn't gets an invitation. */
export const letsFriendsBringIn = (data: Data, uid: number) => settingsOf(data, uid).auto_join_group === 1

export const changeSettings = (data: Data, uid: number, changes: Partial<MemberSettings>) =>
  data.db.insert(memberSettings).values({ ...changes, uid }).onConflictDoUpdate({ target: memberSettings.uid, set: changes }).run()

export const accountsOf = (data: Data, uid: number): ProviderAccount[] => data.rows(providerAccounts, { uid })

export function findOwner(data: Data, { provider, openId }: ProviderAccount): Member | undefined {
  const account = data.find(providerAccounts, { provider, openId })
  return account && findMember(data, account.uid)
}

/** Another account of the same provider gives way. */
export function bindAccount(data: Data, uid: number, account: ProviderAccount) {
  data.remove(providerAccounts, { uid, provider: account.provider })
  data.add(providerAccounts, { ...account, uid })
}
