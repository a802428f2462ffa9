import { timeSlices } from '@/platform/timeSlices'
import { isRecord, parseRecord } from '@/shared/values'
import { CallFailed } from './callFailed'
import { state } from './state'

/*
 * Servers encode the same record differently: numbers as text, switches as "1" and "0", missing values as null, "" or
 * not at all. Replies are converted to the app's declared types before anything else reads them. The build generates
 * the shapes from the types, see scripts/replyShapes.ts.
 */

/** The kind of a value. A number is the index of a record type within the shape, [kind] is a list, and an object is a union. */
export type Kind = 'text' | 'number' | 'switch' | number | [Kind | null] | { list?: Kind, record?: Kind }

/** "name" is required, "name?" may be undefined, "name~" null and "name?~" either; "*" stands for all other fields. */
export type Fields = Record<string, Kind>

/** Which missing fields get the empty value of their type. */
type Defaults = 'all' | 'lists' | 'none'

interface Field {
  name: string
  kind: Kind
  isOptional: boolean
  isNullable: boolean
}

export class Shape<T = unknown> {
  private readonly root: Kind
  private readonly lines: Fields[]
  private parsed?: Field[][]

  constructor(root: Kind, lines: Fields[]) {
    this.root = root
    this.lines = lines
  }

  private get records(): Field[][] {
    return this.parsed ??= this.lines.map(fieldsOf)
  }

  /** Changes lists and records in place. */
  take(value: unknown): T {
    return (isRecord(value) || Array.isArray(value) ? this.convert(value, this.root, defaultsFor(value)) : value) as T
  }

  /** A copy of the record that somebody has written, or of its JSON text. Whatever else they wrote is an empty record. */
  read(written: unknown): T {
    return this.convert({ ...parseRecord(written) }, this.root) as T
  }

  private convert(value: unknown, kind: Kind, defaults: Defaults = 'all'): unknown {
    if (isMisplaced(value, kind))
      return this.empty(kind)
    if (kind === 'text')
      return typeof value === 'number' ? String(value) : value
    if (kind === 'number')
      return typeof value === 'string' ? numberFrom(value) : typeof value === 'boolean' ? Number(value) : value
    if (kind === 'switch')
      return typeof value === 'boolean' ? value : Boolean(value) && value !== '0' && value !== 'false'
    if (Array.isArray(kind))
      return this.convertList(value, kind[0])
    if (typeof kind === 'object') {
      const own = Array.isArray(value) ? kind.list : isRecord(value) ? kind.record : undefined
      return own === undefined ? value : this.convert(value, own)
    }
    return this.convertRecord(value, this.records[kind] ?? [], defaults)
  }

  private convertList(value: unknown, item: Kind | null): unknown {
    // Servers may encode a list with a missing index as a record with the indexes as keys.
    const list = isRecord(value) && Object.keys(value).every(key => /^\d+$/.test(key)) ? Object.values(value) : value
    if (item === null || !Array.isArray(list))
      return list
    // An empty entry is no record.
    const entries = typeof item === 'number' && list.some(isEmptyEntry) ? list.filter(entry => !isEmptyEntry(entry)) : list
    for (let at = 0; at < entries.length; at++)
      entries[at] = this.convert(entries[at], item)
    return entries
  }

  private convertRecord(value: unknown, fields: Field[], defaults: Defaults): unknown {
    const record = Array.isArray(value) && !value.length ? {} : value
    if (!isRecord(record))
      return value
    for (const field of fields) {
      const { name, kind, isOptional, isNullable } = field
      if (name === '*') {
        for (const key of Object.keys(record))
          record[key] = this.convert(record[key], kind)
        continue
      }
      const sent = record[name]
      // Some servers send the card in a chat message as a record instead of its JSON text.
      const old = name === 'message' && kind === 'text' && isRecord(sent) ? JSON.stringify(sent) : sent
      const isNone = isNothing(old, kind) || ((isOptional || isNullable) && this.isEmptyListForRecord(old, kind))
      const now = isNone ? this.none(old, field, defaults) : this.convert(old, kind)
      if (now !== sent)
        record[name] = now
      // Callers spread replies over defaults, which a field with the value undefined would override.
      if (now === undefined && name in record)
        delete record[name]
    }
    return record
  }

  /** What stands for a value that is missing or empty. Where both are allowed, only a field that was sent is null. */
  private none(old: unknown, { kind, isOptional, isNullable }: Field, defaults: Defaults): unknown {
    if (isNullable && !(isOptional && old === undefined))
      return null
    const hasDefault = !isOptional && (defaults === 'all' || (defaults === 'lists' && Array.isArray(kind)))
    return hasDefault ? this.empty(kind) : undefined
  }

  /** Servers may encode an empty record as a list. Where a record can't be empty, the list says that there is none. */
  private isEmptyListForRecord(value: unknown, kind: Kind): boolean {
    return Array.isArray(value) && !value.length && typeof kind === 'number'
      && !!this.records[kind]?.some(({ name, isOptional }) => name !== '*' && !isOptional)
  }

  private empty(kind: Kind): unknown {
    switch (kind) {
      case 'text': return ''
      case 'number': return 0
      case 'switch': return false
    }
    if (typeof kind === 'number')
      return this.convert({}, kind)
    return Array.isArray(kind) ? [] : undefined
  }
}

/** A refusal has no data. A success may leave out an empty list, but says nothing about what else it doesn't name. */
function defaultsFor(reply: unknown): Defaults {
  if (!isRecord(reply) || !('type' in reply) || !('message' in reply || reply.type === 'error'))
    return 'all'
  return reply.type === 'success' ? 'lists' : 'none'
}

const isEmptyEntry = (entry: unknown) => entry === null || entry === undefined || entry === '' || entry === false || (Array.isArray(entry) && !entry.length)

function fieldsOf(line: Fields): Field[] {
  return Object.entries(line).map(([name, kind]) => ({
    name: name.replace(/[?~]+$/, ''),
    kind,
    isOptional: name.includes('?'),
    isNullable: name.endsWith('~'),
  }))
}

/** A record or a list in place of a text or a number counts as missing: pages would fail when they convert it. */
const isMisplaced = (value: unknown, kind: Kind) => typeof value === 'object' && value !== null && (kind === 'text' || kind === 'number')

function isNothing(value: unknown, kind: Kind): boolean {
  if (value === undefined || value === null || isMisplaced(value, kind))
    return true
  if (kind === 'text')
    return value === false
  const isOpen = typeof kind === 'object' && !Array.isArray(kind)
  return !isOpen && (value === '' || (value === false && kind !== 'switch' && kind !== 'number'))
}

/** Some servers group the digits of amounts, such as "1,234.50". */
const grouped = /^\s*-?\d{1,3}(?:,\d{3})+(?:\.\d+)?\s*$/

function numberFrom(text: string): unknown {
  const number = Number(grouped.test(text) ? text.replaceAll(',', '') : text)
  const isExact = Number.isFinite(number) && Math.abs(number) <= Number.MAX_SAFE_INTEGER
  return text.trim() && isExact ? number : text
}

/** Rows that are converted at once; longer lists are converted in chunks. */
const CHUNK_ROWS = 100

/** Converts a reply. The build wraps this around the requests that declare a reply type. */
export async function shaped<T>(shape: Shape<T>, reply: Promise<T>): Promise<T> {
  const value = await reply
  const name = isRecord(value) && Object.keys(value).find(key => lengthOf(value[key]) > CHUNK_ROWS)
  return name ? takeInChunks(shape, value, name) : shape.take(value)
}

const lengthOf = (value: unknown) => Array.isArray(value) ? value.length : 0

async function takeInChunks<T>(shape: Shape<T>, value: T & Record<string, unknown>, name: string): Promise<T> {
  const { uid } = state.userinfo
  const rows = value[name] as unknown[]
  const taken: unknown[] = []
  const pause = timeSlices()
  for (let at = 0; at < rows.length; at += CHUNK_ROWS) {
    const piece = shape.take({ [name]: rows.slice(at, at + CHUNK_ROWS) }) as Record<string, unknown[]>
    taken.push(...piece[name] ?? [])
    await pause()
  }
  // Another member may have signed in meanwhile.
  if (uid && uid !== state.userinfo.uid)
    throw new CallFailed('session')
  return { ...shape.take({ ...value, [name]: [] }), [name]: taken }
}

/** The shape of a type. The build replaces the call with the shape. */
export function shapeOf<T>(): Shape<T> {
  throw new Error('The build must replace calls of shapeOf')
}
