import { isRecord } from '../../src/shared/values'
import { extensions } from './extensions'

const variations = [
  /** 5 → "5" */
  'numbers',
  /** true → "1", 0 → "0" */
  'switches',
  /** true → 1, for servers that know no booleans */
  'digits',
  /** fields that hold null, "" or [] are left out, and {} → [] */
  'absent',
  /** "" and [] → null, and {} → [] */
  'nulls',
  /** half as many rows as asked for */
  'pages',
  /** none of our extensions.ts, and no acknowledgements on the socket */
  'strict',
] as const

type Variation = typeof variations[number]

/** All variations that can be combined. */
const full: Variation[] = ['numbers', 'switches', 'absent', 'pages', 'strict']

/** Fields in which an empty value differs from a missing one: an empty redirect leads back. */
const meaningfulWhenEmpty = new Set(['message', 'redirect', 'text_size'])

/** The parameters that limit the number of rows. */
const rowCounts = ['pagesize', 'pageSize', 'limit']

/** The paths of the fields that extensions.ts names for a route. */
const fieldsOnlyIn = (route: string) => extensions.fields.filter(field => field.startsWith(`${route}: `)).map(field => field.slice(route.length + 2).split('.'))

function omit(value: unknown, path: string[]): void {
  const [name = '', ...rest] = path
  if (Array.isArray(value))
    value.forEach(item => omit(item, path))
  else if (isRecord(value) && rest.length)
    omit(value[name], rest)
  else if (isRecord(value))
    delete value[name]
}

const isEmptyValue = (value: unknown) => value === null || value === '' || (Array.isArray(value) && !value.length)
const isEmptyRecord = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value) && !Object.keys(value).length

/**
 * Writes replies and events as other installations may write them, for testing the app with them: their values have
 * other JSON types, and empty ones may be missing. Texts of members stay as they are.
 */
export class Dialect {
  private readonly chosen = new Set<Variation>()

  /** Variations joined by ",", or "full" for all that can be combined. An empty text switches them off. */
  choose(names = ''): Variation[] {
    const wanted = names.split(',').filter(Boolean).flatMap(name => name === 'full' ? full : name as Variation)
    const unknown = wanted.find(name => !variations.includes(name))
    if (unknown)
      throw new Error(`There is no dialect "${unknown}", only full, ${variations.join(', ')}`)
    this.chosen.clear()
    wanted.forEach(name => this.chosen.add(name))
    return wanted
  }

  has(variation: Variation) {
    return this.chosen.has(variation)
  }

  supports(kind: keyof typeof extensions, name: string) {
    return !this.has('strict') || !extensions[kind].includes(name)
  }

  /** The parameters of a request, without the unknown ones and with fewer rows if "pages" is chosen. */
  adjustParams(params: Record<string, unknown>): Record<string, unknown> {
    const fewer = this.has('pages') ? rowCounts.filter(name => Number(params[name]) > 1) : []
    const known = Object.entries(params).filter(([name]) => this.supports('params', name))
    return Object.fromEntries([...known, ...fewer.map(name => [name, Math.ceil(Number(params[name]) / 2)])])
  }

  /** An event or the reply of a route as JSON. */
  stringify(value: unknown, route = ''): string {
    const json = JSON.stringify(value ?? null)
    if (!this.chosen.size)
      return json
    const replaced = (value: unknown, name: string, isField: boolean) => this.supports('fields', name)
      ? this.convert(value, isField && !meaningfulWhenEmpty.has(name))
      : undefined
    const written: unknown = JSON.parse(json, function (this: unknown, name: string, value: unknown) {
      return replaced(value, name, name !== '' && !Array.isArray(this))
    })
    if (this.has('strict'))
      fieldsOnlyIn(route).forEach(path => omit(written, path))
    return JSON.stringify(written)
  }

  /** Only fields of objects can be missing, not items of lists or the whole reply. */
  private convert(value: unknown, isField: boolean): unknown {
    if (isField && isEmptyValue(value) && (this.has('absent') || this.has('nulls')))
      return this.has('absent') ? undefined : null
    if (isEmptyRecord(value))
      return this.has('absent') || this.has('nulls') ? [] : value
    if (typeof value === 'boolean' && (this.has('switches') || this.has('digits')))
      return this.has('switches') ? String(Number(value)) : Number(value)
    if (typeof value === 'number' && (this.has('numbers') || (this.has('switches') && (value === 0 || value === 1))))
      return String(value)
    return value
  }
}
