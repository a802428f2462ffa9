import { isRecord } from '@/shared/values'
import { GLOBAL_FANS_MAX_ROWS, GLOBAL_FANS_PROTOCOL_VERSION } from './protocol'
import type { GlobalFansMarks, GlobalFansMode, GlobalFansRow } from './globalFans.dto'

export const GLOBAL_FANS_CACHE_VERSION = 1

/** Whose list it is: the installation's account and the member there. */
export interface GlobalFansIdentity {
  uniacid: number
  uid: number
}

/** The list as the phone keeps it. */
export interface GlobalFansEnvelope extends GlobalFansIdentity, GlobalFansMarks {
  cache_version: 1
  protocol_version: 1
  /** of all fans, not only those in the rows */
  count: number
  /** in the order of `rank_uids` */
  rows: GlobalFansRow[]
  /** ms */
  saved_at: number
}

/** A reply that doesn't fit leaves the list as it is: only a whole one helps then. */
export type GlobalFansOutcome = { snapshotRequired: false, envelope: GlobalFansEnvelope } | { snapshotRequired: true }

/** What the phone's storage is used for here. */
export interface GlobalFansStorage {
  get?: (key: string) => unknown
  set?: (key: string, value: unknown) => void
  remove?: (key: string) => void
}

const useless = { snapshotRequired: true } as const

const isText = (value: unknown): value is string => typeof value === 'string'
const isFilled = (value: unknown): value is string => isText(value) && value !== ''
const isFlag = (value: unknown) => typeof value === 'boolean'
const isCount = (value: unknown): value is number => Number.isSafeInteger(value) && (value as number) >= 0
const isId = (value: unknown): value is number => isCount(value) && value > 0

const rowRules: Record<keyof GlobalFansRow, (value: unknown) => boolean> = {
  uid: isId,
  userid: isText,
  nickname: isFilled,
  avatar: isText,
  fans_count: isCount,
  is_friend: isFlag,
  is_following: isFlag,
  remark: isText,
  label_id: isCount,
  label_name: isText,
  regtime: isText,
  last_online_at: isCount,
  row_etag: isFilled,
}

const isRow = (value: unknown): value is GlobalFansRow => isRecord(value) && Object.entries(rowRules).every(([name, holds]) => holds(value[name]))

const isShortList = (value: unknown): value is unknown[] => Array.isArray(value) && value.length <= GLOBAL_FANS_MAX_ROWS

const isUidList = (value: unknown): value is number[] => isShortList(value) && value.every(isId) && new Set(value).size === value.length

const isRowList = (value: unknown): value is GlobalFansRow[] => isShortList(value) && value.every(isRow) && isUidList(value.map(({ uid }) => uid))

/** The marks alone, without what else travels or is stored beside them. */
function readMarks(value: Record<string, unknown>): GlobalFansMarks | undefined {
  const { token, revision, rank_uids, row_etags, member_cursor: cursor, login_cursor_id } = value
  const isWhole = isText(token) && isFilled(revision) && isUidList(rank_uids)
    && isRecord(row_etags) && Object.keys(row_etags).length === rank_uids.length && rank_uids.every(uid => isFilled(row_etags[uid]))
    && isRecord(cursor) && isCount(cursor.createtime) && isCount(cursor.uid) && isCount(login_cursor_id)
  if (isWhole)
    return { token, revision, rank_uids, row_etags: row_etags as Record<string, string>, member_cursor: { createtime: cursor.createtime as number, uid: cursor.uid as number }, login_cursor_id }
}

function readSync(value: unknown, mode: GlobalFansMode): GlobalFansMarks | undefined {
  if (isRecord(value) && value.mode === mode && value.protocol_version === GLOBAL_FANS_PROTOCOL_VERSION && value.reset_required === false)
    return readMarks(value)
}

/** The rows in their order, if they are exactly those that the marks speak of. */
function inRank(rows: GlobalFansRow[], { rank_uids, row_etags }: GlobalFansMarks): GlobalFansRow[] | undefined {
  const byUid = new Map(rows.map(row => [row.uid, row]))
  const ranked = rank_uids.flatMap(uid => byUid.get(uid) ?? [])
  return rows.length === rank_uids.length && ranked.length === rows.length && ranked.every(({ uid, row_etag }) => row_etag === row_etags[uid]) ? ranked : undefined
}

interface Parts extends GlobalFansIdentity {
  count: unknown
  rows: GlobalFansRow[]
  marks: GlobalFansMarks | undefined
  saved_at: unknown
}

function build({ uniacid, uid, count, rows, marks, saved_at }: Parts): GlobalFansEnvelope | undefined {
  const ranked = marks && inRank(rows, marks)
  if (!ranked || !isId(uniacid) || !isId(uid) || !isCount(count))
    return
  return { cache_version: GLOBAL_FANS_CACHE_VERSION, protocol_version: GLOBAL_FANS_PROTOCOL_VERSION, uniacid, uid, count, rows: ranked, ...marks, saved_at: isCount(saved_at) ? saved_at : 0 }
}

const outcome = (envelope: GlobalFansEnvelope | undefined): GlobalFansOutcome => envelope ? { snapshotRequired: false, envelope } : useless

/** Empty for nobody. */
export const globalFansCacheKey = (uniacid: number, uid: number) => isId(uniacid) && isId(uid) ? `velmora_global_fans_v1_${uniacid}_${uid}` : ''

export const globalFansIdentityMatches = (identity: unknown, other: unknown): boolean =>
  isRecord(identity) && isRecord(other) && isId(identity.uniacid) && isId(identity.uid) && identity.uniacid === other.uniacid && identity.uid === other.uid

export const globalFansEnvelopeMatchesIdentity = (envelope: unknown, uniacid: number, uid: number) => globalFansIdentityMatches(envelope, { uniacid, uid })

export const globalFansSyncMode = (envelope: GlobalFansEnvelope | undefined, forceSnapshot?: boolean): GlobalFansMode =>
  !forceSnapshot && envelope?.token ? 'delta' : 'snapshot'

/** What was stored, or nothing when any of it isn't as it should be. */
export function normalizeGlobalFansEnvelope(stored: unknown, uniacid: number, uid: number): GlobalFansEnvelope | undefined {
  if (!isRecord(stored) || stored.cache_version !== GLOBAL_FANS_CACHE_VERSION || stored.protocol_version !== GLOBAL_FANS_PROTOCOL_VERSION)
    return
  const { count, rows, saved_at } = stored
  if (globalFansEnvelopeMatchesIdentity(stored, uniacid, uid) && isRowList(rows) && isCount(saved_at))
    return build({ uniacid, uid, count, rows, marks: readMarks(stored), saved_at })
}

export function normalizeGlobalFansSnapshot(reply: unknown, uniacid: number, uid: number, now = Date.now()): GlobalFansOutcome {
  if (!isRecord(reply) || !isRowList(reply.list))
    return useless
  return outcome(build({ uniacid, uid, count: reply.count, rows: reply.list, marks: readSync(reply.sync, 'snapshot'), saved_at: now }))
}

/** Lays what has changed over the list that is held, which stays as it was. */
export function reconcileGlobalFansDelta(envelope: unknown, reply: unknown, uniacid: number, uid: number, now = Date.now()): GlobalFansOutcome {
  const held = normalizeGlobalFansEnvelope(envelope, uniacid, uid)
  if (!held || !isRecord(reply) || !isRowList(reply.upserts) || !isUidList(reply.removed_uids))
    return useless
  const rows = new Map(held.rows.map(row => [row.uid, row]))
  const changed = new Set(reply.upserts.map(row => row.uid))
  if (!reply.removed_uids.every(gone => !changed.has(gone) && rows.delete(gone)))
    return useless
  reply.upserts.forEach(row => rows.set(row.uid, row))
  return outcome(build({ uniacid, uid, count: reply.count, rows: [...rows.values()], marks: readSync(reply.sync, 'delta'), saved_at: now }))
}

/** The phone's storage may be full, or gone. */
function attempt<Result>(work: () => Result): Result | undefined {
  try {
    return work()
  }
  catch {
    return undefined
  }
}

export function removeGlobalFansCache(storage: GlobalFansStorage, uniacid: number, uid: number): boolean {
  const key = globalFansCacheKey(uniacid, uid)
  return Boolean(key && attempt(() => {
    storage.remove!(key)
    return true
  }))
}

/** What is stored and can't be used goes. */
export function readGlobalFansCache(storage: GlobalFansStorage, uniacid: number, uid: number): GlobalFansEnvelope | undefined {
  const key = globalFansCacheKey(uniacid, uid)
  const stored = key ? attempt(() => storage.get!(key)) : undefined
  const envelope = normalizeGlobalFansEnvelope(stored, uniacid, uid)
  if (!envelope && stored !== undefined && stored !== null)
    removeGlobalFansCache(storage, uniacid, uid)
  return envelope
}

export function writeGlobalFansCache(storage: GlobalFansStorage, envelope: GlobalFansEnvelope): boolean {
  const { uniacid, uid } = envelope
  const whole = normalizeGlobalFansEnvelope(envelope, uniacid, uid)
  return Boolean(whole && attempt(() => {
    storage.set!(globalFansCacheKey(uniacid, uid), whole)
    return true
  }))
}
