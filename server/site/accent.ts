import { ownWords } from './ownWords'

const habits = [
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

type Habit = typeof habits[number]

/** Those that go together. */
const full: Habit[] = ['numbers', 'switches', 'absent', 'pages', 'strict']

/** Here an empty text says something else than none: an empty redirect leads back. */
const saysMuchWhenEmpty = new Set(['message', 'redirect'])

/** The names under which the app asks for so many rows. */
const rowCounts = ['pagesize', 'pageSize', 'limit']

const isNothing = (value: unknown) => value === null || value === '' || (Array.isArray(value) && !value.length)
const isEmptyRecord = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value) && !Object.keys(value).length

/**
 * How other installations say the same: they keep to the agreement with the app, but their data lies in other
 * databases. For trying the app with them. What members wrote stays as it is.
 */
export class Accent {
  private readonly chosen = new Set<Habit>()

  /** Habits, joined by ","; "full" stands for those that go together. Without any, the server speaks as usual. */
  speak(names = ''): Habit[] {
    const wanted = names.split(',').filter(Boolean).flatMap(name => name === 'full' ? full : name as Habit)
    const unknown = wanted.find(name => !habits.includes(name))
    if (unknown)
      throw new Error(`There is no accent "${unknown}", only full, ${habits.join(', ')}`)
    this.chosen.clear()
    wanted.forEach(name => this.chosen.add(name))
    return wanted
  }

  has(habit: Habit) {
    return this.chosen.has(habit)
  }

  knows(kind: keyof typeof ownWords, name: string) {
    return !this.has('strict') || !ownWords[kind].includes(name)
  }

  /** What a request asks for. */
  heard(params: Record<string, unknown>): Record<string, unknown> {
    const fewer = this.has('pages') ? rowCounts.filter(name => Number(params[name]) > 1) : []
    return { ...params, ...Object.fromEntries(fewer.map(name => [name, Math.ceil(Number(params[name]) / 2)])) }
  }

  /** An answer or an event as JSON. */
  said(value: unknown): string {
    const json = JSON.stringify(value ?? null)
    if (!this.chosen.size)
      return json
    const bend = (value: unknown, name: string, isField: boolean) => this.knows('fields', name)
      ? this.bent(value, isField && !saysMuchWhenEmpty.has(name))
      : undefined
    return JSON.stringify(JSON.parse(json, function (this: unknown, name: string, value: unknown) {
      return bend(value, name, name !== '' && !Array.isArray(this))
    }))
  }

  /** Only a field can be missing, not a place in a list, nor the whole answer. */
  private bent(value: unknown, isField: boolean): unknown {
    if (isField && isNothing(value) && (this.has('absent') || this.has('nulls')))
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
