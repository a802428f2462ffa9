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
  /** no route, event or field of our own, and no receipts on the socket */
  'strict',
] as const

type Variation = typeof variations[number]

/** Those that go together. */
const full: Variation[] = ['numbers', 'switches', 'absent', 'pages', 'strict']

/** Here an empty text says something else than none: an empty redirect leads back. */
const meaningfulWhenEmpty = new Set(['message', 'redirect'])

/** The names under which the app asks for so many rows. */
const rowCounts = ['pagesize', 'pageSize', 'limit']

const isEmptyValue = (value: unknown) => value === null || value === '' || (Array.isArray(value) && !value.length)
const isEmptyRecord = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value) && !Object.keys(value).length

/**
 * How other installations say the same: they keep to the agreement with the app, but their data lies in other
 * databases. For trying the app with them. What members wrote stays as it is.
 */
export class Dialect {
  private readonly chosen = new Set<Variation>()

  /** Habits, joined by ","; "full" stands for those that go together. Without any, the server speaks as usual. */
  choose(names = ''): Variation[] {
    const wanted = names.split(',').filter(Boolean).flatMap(name => name === 'full' ? full : name as Variation)
    const unknown = wanted.find(name => !variations.includes(name))
    if (unknown)
      throw new Error(`There is no accent "${unknown}", only full, ${variations.join(', ')}`)
    this.chosen.clear()
    wanted.forEach(name => this.chosen.add(name))
    return wanted
  }

  has(habit: Variation) {
    return this.chosen.has(habit)
  }

  supports(kind: keyof typeof extensions, name: string) {
    return !this.has('strict') || !extensions[kind].includes(name)
  }

  /** What a request asks for. */
  adjustParams(params: Record<string, unknown>): Record<string, unknown> {
    const fewer = this.has('pages') ? rowCounts.filter(name => Number(params[name]) > 1) : []
    return { ...params, ...Object.fromEntries(fewer.map(name => [name, Math.ceil(Number(params[name]) / 2)])) }
  }

  /** An answer or an event as JSON. */
  stringify(value: unknown): string {
    const json = JSON.stringify(value ?? null)
    if (!this.chosen.size)
      return json
    const bend = (value: unknown, name: string, isField: boolean) => this.supports('fields', name)
      ? this.convert(value, isField && !meaningfulWhenEmpty.has(name))
      : undefined
    return JSON.stringify(JSON.parse(json, function (this: unknown, name: string, value: unknown) {
      return bend(value, name, name !== '' && !Array.isArray(this))
    }))
  }

  /** Only a field can be missing, not a place in a list, nor the whole answer. */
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
