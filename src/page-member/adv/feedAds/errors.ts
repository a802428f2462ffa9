/*
 * Reduces the differently shaped error events of adverts to one record with code, message and
 * category. normalizeWechatAdError lists the places where an error may sit, takes the code from
 * the first place that has a usable one, and classifies it. Input that isn't a record yields null,
 * an empty message and "unknown" instead of an exception.
 */
import { isRecord } from '@/shared/values'

type AdErrorCategory = 'no_fill' | 'transient' | 'configuration' | 'unknown'

export interface NormalizedAdError {
  errCode: number | null
  errMsg: string
  category: AdErrorCategory
  /** path in the event where the error was found */
  source: string
  raw: { eventKeys: string[], detailKeys: string[] }
}

const MAX_KEYS = 20

/**
 * Keys are numbers and the lookup is strict, so a code must pass through codeIn first: the text
 * "1004" would be "unknown".
 */
const categories = new Map<unknown, AdErrorCategory>([
  [1004, 'no_fill'],
  ...[1000, 1003].map(code => [code, 'transient'] as const),
  ...[1001, 1002, 1005, 1006, 1007, 1008].map(code => [code, 'configuration'] as const),
])

export const classifyWechatAdErrorCode = (code: unknown): AdErrorCategory => categories.get(code) ?? 'unknown'

type Fields = Record<string, unknown>

const fieldsOf = (value: unknown): Fields => isRecord(value) ? value : {}
/**
 * Cuts before sorting, so the first 20 keys in the object's own order are kept.
 */
const keysOf = (fields: Fields) => Object.keys(fields).slice(0, MAX_KEYS).sort()

/** The value of the first name that the record has, even if it is empty. */
const firstOf = (fields: Fields, names: string[]) => fields[names.find(name => Object.hasOwn(fields, name)) ?? '']

/**
 * Only the first name present is tried: with `errCode: null` and `code: 1001` there is no code
 * here, and the search moves to the next place.
 */
function codeIn(fields: Fields): number | undefined {
  const code = firstOf(fields, ['errCode', 'code', 'errorCode'])
  if (typeof code === 'number' && Number.isFinite(code))
    return Math.trunc(code)
  return typeof code === 'string' && /^\s*-?\d+\s*$/.test(code) ? Number(code) : undefined
}

const messageIn = (fields: Fields) => String(firstOf(fields, ['errMsg', 'message', 'errorMessage']) ?? '').trim()

/** Reads an error event of an advert, which comes in many forms. */
export function normalizeWechatAdError(given: unknown): NormalizedAdError {
  const event = fieldsOf(given)
  const detail = fieldsOf(event.detail)
  const places = ([
    ['detail', detail],
    ['detail.detail', detail.detail],
    ['detail.error', detail.error],
    ['detail.err', detail.err],
    ['detail.data', detail.data],
    ['error', event.error],
    ['err', event.err],
    ['mp.detail', fieldsOf(event.mp).detail],
    ['event', event],
  ] as const).map(([source, value]) => ({ source, fields: fieldsOf(value) }))

  const coded = places.find(({ fields }) => codeIn(fields) !== undefined)
  // The message should belong to the code, so the coded place is asked first. If it has none, the
  // text may come from a place other than `source`.
  const described = [...coded ? [coded] : [], ...places].find(({ fields }) => messageIn(fields))
  const errCode = coded ? codeIn(coded.fields)! : null
  return {
    errCode,
    errMsg: described ? messageIn(described.fields) : '',
    category: classifyWechatAdErrorCode(errCode),
    source: (coded ?? described)?.source ?? 'none',
    raw: { eventKeys: keysOf(event), detailKeys: keysOf(detail) },
  }
}
