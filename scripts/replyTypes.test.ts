/*
 * Writes small programs into a temporary project and checks what ReplyTypes finds in them. Each
 * entry of the cases becomes a file of its own, followed by the shared declarations, and one
 * instance, built after these files are written, answers for all of them. The last test adds two
 * files to the same project and builds its own instances, because an instance keeps the types and
 * findings that it has already worked out.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { beforeAll, expect, it } from 'vitest'
import { ReplyTypes } from './replyTypes'

/**
 * Starts with a line break, so it can follow the code of a case without moving it: the last line
 * of the code keeps its number.
 */
const common = `
interface ServerReply { type?: string }
interface Lists { fans: { total: number } }
/** @shaped */
declare function get<T = unknown>(): Promise<T>
/** @shaped */
declare function payloadOf<T>(reply: unknown): Partial<T>
declare function unmarkedPayloadOf<T>(reply: unknown): Partial<T>
declare function isSuccess(reply: unknown): boolean
declare function show(value: unknown): void`

/** What is checked, the code, and a part of the fault that the build reports for its last line. */
const cases: [string, string, string?][] = [
  ['a declared type', 'show(await get<{ total: number }>())'],
  ['a reply that is meant to be raw', 'show(await get<unknown>())'],
  ['a dropped reply', 'get().catch(() => {})'],
  ['a reply that is only judged or unwrapped', 'async () => { const reply = await get(); return isSuccess(reply) && payloadOf<Lists>(reply) }'],
  ['a type parameter of a marked function', '/** @shaped */\nconst load = <T>() => get<{ rows: T[] }>()'],
  ['no type', 'async () => { const reply = await get().catch(() => undefined); show({ reply }) }', 'without the type'],
  ['no type, in a variable that a template may read', 'const reply = await get()', 'without the type'],
  ['a bare number', 'show(await get<number>())', 'without the type'],
  ['a type parameter', 'const load = <T>() => get<T>()', 'depends on T'],
  ['a type parameter deep in a record', 'const load = <T>() => get<{ total: number, rows: Partial<T>[] }>()', 'depends on T'],
  ['a type that a parameter picks', 'const load = <Name extends keyof Lists>() => get<Lists[Name]>()', 'depends on Name'],
  ['a marked function that keeps the reply', '/** @shaped */\nfunction load<T>() { get<T>().then(show) }', 'depends on T'],
  ['an unmarked function that casts the reply', 'unmarkedPayloadOf<Lists>(await get<ServerReply>())', 'unmarkedPayloadOf gives'],
  ['a marked function that is handed on as an unmarked one', 'const load: () => Promise<Lists> = get<Lists>', 'is handed on'],
  ['a mistyped mark', '/** @shapd */ const unwrap = (reply: unknown) => reply as Lists', '@shapd is no mark'],
]

let project: string
let types: ReplyTypes

beforeAll(() => {
  project = mkdtempSync(join(tmpdir(), 'replies-'))
  mkdirSync(join(project, 'src'))
  // Forced module detection gives each file its own scope. Without it, the declarations that all
  // files repeat would meet in the global scope.
  writeFileSync(join(project, 'tsconfig.json'), JSON.stringify({ compilerOptions: { strict: true, target: 'es2022', lib: ['es2022'], types: [], moduleDetection: 'force' } }))
  cases.forEach(([, code], at) => writeFileSync(join(project, `src/${at}.ts`), `${code}${common}`))
  types = new ReplyTypes(undefined, [], project)
})

it.for(cases.map(([name, code, fault], at) => ({ name, code, fault, at })))('the build checks $name', ({ code, fault, at }) => {
  // A fault is expected at the last line of the code, so a case of two lines expects 2. The
  // pattern isn't tied to the start, because the reported path is relative to the working
  // directory.
  const place = `src/${at}\\.ts:${code.split('\n').length}: `
  expect(types.in(join(project, `src/${at}.ts`)).faults).toEqual(fault ? [expect.stringMatching(`${place}.*${fault}`)] : [])
})

it('gives the same shapes whichever file the build reads first', () => {
  const files = [`'left' | 'right'`, `'right' | 'left'`].map((names, at) => {
    const path = join(project, `src/order${at}.ts`)
    writeFileSync(path, `show(await get<Record<${names}, number>>())${common}`)
    return path
  })
  const shapes = [files, [...files].reverse()].map((order) => {
    const read = new ReplyTypes(undefined, [], project)
    // Compared as text, because toEqual ignores the order of keys. The first entries are order0
    // and order1, each read first by its own instance, so both have to list left before right.
    return order.map(path => JSON.stringify(read.in(path).uses[0]?.shape.records))
  })
  expect(shapes[0]).toEqual(shapes[1])
})
