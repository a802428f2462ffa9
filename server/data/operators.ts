import type { Resume } from '../../src/page-operator/operator.dto'
import type { Data } from '../base/database'
import { desc, eq } from 'drizzle-orm'
import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { now } from '../base/dates'
import { declare } from '../base/declared'
import { activeMember } from './members'
import { neighbours } from './neighbours'
import { trainees } from './trainees'

/** 0 is for who has never applied. */
export const applyStates = { none: 0, waiting: 1, certified: 2, refused: 3, revoked: 4 } as const

export const bindingStates = { active: 1, ended: 2, frozen: 3, left: 4 } as const

/** Members who look after others, or want to. */
export const operators = sqliteTable('operators', {
  uid: integer().primaryKey(),
  /** one of `applyStates` */
  status: integer().notNull(),
  grade: integer().notNull().default(1),
  cert_no: text().notNull().default(''),
  real_name: text().notNull(),
  intro: text().notNull(),
  contact: text().notNull(),
  resume: text({ mode: 'json' }).$type<Partial<Resume>>().notNull().default({}),
  /** why it was refused or revoked */
  reason: text().notNull().default(''),
  /** seconds */
  audited: integer().notNull().default(0),
  addtime: integer().notNull(),
})

/** Who is looked after by whom. The latest of a member counts. */
export const operatorBindings = sqliteTable('operator_bindings', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  operator: integer().notNull(),
  /** one of `bindingStates` */
  status: integer().notNull().default(bindingStates.active),
  reason: text().notNull().default(''),
  addtime: integer().notNull(),
}, table => [index('operator_bindings_uid').on(table.uid), index('operator_bindings_operator').on(table.operator)])

export const operatorInvites = sqliteTable('operator_invites', {
  id: integer().primaryKey(),
  operator: integer().notNull(),
  uid: integer().notNull(),
  addtime: integer().notNull(),
})

export const operatorRatings = sqliteTable('operator_ratings', {
  uid: integer().notNull(),
  operator: integer().notNull(),
  /** "2026-03" */
  month: text().notNull(),
  stars: integer().notNull(),
}, table => [primaryKey({ columns: [table.uid, table.operator, table.month] }), index('operator_ratings_operator').on(table.operator)])

export const operatorComplaints = sqliteTable('operator_complaints', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  operator: integer().notNull(),
  category: text().notNull(),
  severity: text().notNull(),
  note: text().notNull(),
  /** paths of uploads */
  images: text({ mode: 'json' }).$type<string[]>().notNull(),
  /** 0 in review, 1 upheld, 2 dismissed */
  status: integer().notNull().default(0),
  remark: text().notNull().default(''),
  addtime: integer().notNull(),
}, table => [index('operator_complaints_operator').on(table.operator), index('operator_complaints_uid').on(table.uid)])

/** What looking after members has earned. */
export const operatorBills = sqliteTable('operator_bills', {
  id: integer().primaryKey(),
  operator: integer().notNull(),
  uid: integer().notNull(),
  action: text().notNull(),
  /** of lucky-bag points */
  cents: integer().notNull(),
  addtime: integer().notNull(),
}, table => [index('operator_bills_operator').on(table.operator), index('operator_bills_uid').on(table.uid)])

/** Lucky-bag points that operators have turned into balance, by the number that their phone gave the request. */
export const fudaiExchanges = sqliteTable('fudai_exchanges', {
  uid: integer().notNull(),
  request: text().notNull(),
  cents: integer().notNull(),
  addtime: integer().notNull(),
}, table => [primaryKey({ columns: [table.uid, table.request] })])

/** The sample member who has looked after others for years. */
const MENTOR = 4

const resume: Resume = {
  resume_basic: '来自舟山，常住杭州，做过十年海产生意。',
  resume_experience: '陪跑过一百多位朋友，从第一单做到月入过万。',
  resume_teaching: '每周一次语音复盘，随时在线答疑。',
  resume_philosophy: '不催、不哄、说真话，答应的事一定做到。',
}

const certified = { status: applyStates.certified, contact: '站内私聊', audited: now() - 200 * 86_400, addtime: now() - 210 * 86_400 }

const sampleOperators = () => [
  { ...certified, uid: MENTOR, grade: 2, cert_no: 'OV-2025-0004', real_name: '余北岛', intro: '陪您把第一步走稳。', resume },
  ...neighbours.slice(0, 6).map(({ uid, nickname, occupation }, index) => ({ ...certified, uid, grade: 1 + index % 3, cert_no: `OV-2025-00${uid}`, real_name: nickname, intro: `${occupation || '自由职业者'}，喜欢和新朋友一起成长。` })),
]

const served = [3, ...neighbours.map(({ uid }) => uid), ...trainees.map(({ uid }) => uid)]
const since = (index: number) => now() - (served.length - index) * 90_000

const sampleBindings = () => served.map((uid, index) => ({ uid, operator: MENTOR, addtime: since(index) }))
const sampleRatings = () => served.map((uid, index) => ({ uid, operator: MENTOR, month: '2026-01', stars: index % 5 ? 5 : 4 }))
const sampleBills = () => served.map((uid, index) => ({ operator: MENTOR, uid, action: index % 4 === 3 ? 'cardpool_join' : 'binding_reward', cents: index % 4 === 3 ? 500 : 200, addtime: since(index) }))

export const tables = [
  declare(operators, sampleOperators),
  declare(operatorBindings, sampleBindings),
  declare(operatorInvites, () => [{ id: 1, operator: MENTOR, uid: 1, addtime: now() }]),
  declare(operatorRatings, sampleRatings),
  declare(operatorComplaints),
  declare(operatorBills, sampleBills),
  declare(fudaiExchanges),
]

export const latestBinding = ({ db }: Data, uid: number) =>
  db.select().from(operatorBindings).where(eq(operatorBindings.uid, uid)).orderBy(desc(operatorBindings.id)).limit(1).get()

/** It binds nobody to an operator who is gone. */
export const activeBinding = (data: Data, uid: number) =>
  data.rows(operatorBindings, { uid, status: bindingStates.active }).find(({ operator }) => activeMember(data, operator))
