/*
 * Turns member and node records of uncertain shape into the texts that the data centre shows.
 * readUser and readNodes pick the first usable value among several field names and hand it to the
 * formatters, which accept numbers, numeric strings and words. Input that can't be read ends as 0
 * or a fallback text. Nothing here keeps state: readUser is given the shown member and returns a
 * new one.
 */
import { isRecord } from '@/shared/values'

/** A node: one position of the member's card in the card pool. */
export interface CentreNodeRow {
  poolId: string
  starLevel: string
  upgraded: string
  recommendTimes: string
  flowBonus: string
  createdAt: string
}

export interface CentreUser {
  name: string
  /** one star emoji for each level */
  level: string
  status: string
  id: string
  avatar: string
}

/**
 * 0 and false count as values, so a real zero isn't replaced by a fallback.
 */
const isEmpty = (value: unknown) => value === undefined || value === null || value === ''
/**
 * Stops at an empty string, which firstText skips: for '' and 5 this returns '', while firstText
 * returns '5'.
 */
const firstOf = (...values: unknown[]) => values.find(value => value !== undefined && value !== null)
const firstText = (...values: unknown[]) => String(values.find(value => !isEmpty(value)) ?? '')

/** The value as a number, or 0 when it isn't one. */
export function safeNum(value: unknown): number {
  const number = Number(value)
  return Number.isFinite(number) ? number : 0
}

/** A share in whole percent: 37 of 200 is "19%". */
export function percent(part: unknown, whole: unknown): string {
  // A whole of 0 gives Infinity or NaN, and both become 0%. The share isn't capped: 3 of 2 is
  // 150%.
  const share = Number(part) / Number(whole) * 100
  return `${Number.isFinite(share) ? Math.round(share) : 0}%`
}

export const safeInt = (value: unknown) => String(Math.round(safeNum(value)))
export const safeFudai = (value: unknown) => safeInt(Math.max(0, safeNum(value)))
export const twoDecimals = (value: unknown) => safeNum(value).toFixed(2)
export const safeText = (value: unknown, fallback: string) => isEmpty(value) ? fallback : String(value)

const starNames = ['无', '一星', '二星', '三星', '四星', '五星', '六星']

export function formatStarLevel(value: unknown): string {
  const text = isEmpty(value) ? '' : String(value).trim()
  // Number('') would be 0 and read as 无, so blank text becomes NaN and falls through to 普通.
  const level = text ? Number(text) : Number.NaN
  if (level >= 0 && level <= 6)
    return starNames[level] ?? ''
  return starNames.includes(text) ? text : '普通'
}

/** Servers send the level as a number or in words. */
export function toStarNumber(value: unknown): number | undefined {
  if (isEmpty(value))
    return undefined
  const text = String(value)
  // Tested before the words, so '5' is already 5 here and only real text reaches the patterns
  // below.
  if (Number.isFinite(Number(value)))
    return Number(value)
  if (/无|普通/.test(text))
    return 0
  if (!text.includes('星'))
    return undefined
  // A miss gives -1, and adding 1 makes it 0, which lets the digits decide. 三星 is found at index 2
  // and gives 3; 星级5 gives 0 here and then 5 from its digits.
  const named = [...'一二三四五六'].findIndex(name => text.includes(name)) + 1
  const digits = /\d+/.exec(text)?.[0]
  return named || (digits === undefined ? undefined : Number(digits))
}

export function formatStarIcons(value: unknown): string {
  const stars = toStarNumber(value)
  // 0 and undefined draw nothing. Other levels are held between 1 and 6 and then cut to whole
  // stars: 9 draws 6, -2 draws 1, 2.5 draws 2.
  return stars ? '⭐'.repeat(Math.trunc(Math.min(6, Math.max(1, stars)))) : ''
}

export function formatAccountStatus(value: unknown): string {
  // Only the numbers 0 and 1 mean 正常; the text '1' is shown as it is.
  return isEmpty(value) || value === 0 || value === 1 || String(value).includes('正常') ? '正常' : String(value)
}

/** Reads a member from a reply. What the reply leaves out keeps the value that is shown already, except the status. */
export function readUser(given: unknown, shown: CentreUser): CentreUser {
  const user = isRecord(given) ? given : {}
  // Stars of '' are falsy, so level 0 falls back to the shown level. A uid of 0 or '' gives way to
  // `id` in the same manner.
  return {
    name: firstText(user.nickname, user.name, shown.name),
    level: formatStarIcons(firstOf(user.mainStarLevel, user.main_star_level, user.main_star)) || shown.level,
    status: formatAccountStatus(firstOf(user.status, user.member_status)),
    id: firstText(user.uid || user.id, shown.id),
    avatar: firstText(user.avatar, shown.avatar),
  }
}

/**
 * `id` isn't listed although readNodes accepts it as the last source of poolId, so an entry that
 * has nothing else is dropped.
 */
const nodeFields = ['poolId', 'pool_id', 'starLevel', 'nodeStar', 'upgraded', 'isUpgraded', 'recommendTimes', 'recommendCount', 'ordenum', 'flowBonus', 'createdAt', 'createTime', 'create_time']

/** Drops entries without any of the known fields. */
export function readNodes(list: unknown): CentreNodeRow[] {
  // Anything but an array counts as an empty list. Non-records must go first, since reading a
  // field of null would throw.
  return (Array.isArray(list) ? list : []).filter(isRecord).filter(node => nodeFields.some(name => !isEmpty(node[name]))).map(node => ({
    poolId: safeText(firstOf(node.poolId, node.pool_id, node.id), '0'),
    starLevel: safeText(firstOf(node.starLevel, node.nodeStar), '0'),
    upgraded: safeText(node.upgraded, '无需升级'),
    recommendTimes: safeText(firstOf(node.recommendTimes, node.recommendCount, node.ordenum), '0'),
    flowBonus: safeText(node.flowBonus, '0'),
    createdAt: safeText(firstOf(node.createdAt, node.createTime, node.create_time), '--'),
  }))
}
