/*
 * Checks that a long reply parsed in pieces equals the data it was made from, that the browser
 * gets pauses, and that broken JSON is still refused.
 */
import { expect, it, vi } from 'vitest'
import { readReply } from './httpReply'
import { parseLongJson } from './longJson'

const parse = async (text: string) => parseLongJson((await readReply(new Response(text))).chunks)
/**
 * The character takes three bytes, so a chunk may end in the middle of one.
 */
const row = { id: 1, text: '长'.repeat(100), tags: ['a'], more: { b: null } }
const rows = (other: object = row) => Array.from({ length: 2000 }, (_, id) => id % 7 ? { ...row, id } : { ...other, id })

// A cut inside a text or in the second list gives a piece that isn't valid JSON, which leads to
// parsing the whole text.
it.each([
  ['with more beside it', { rows: rows(), total: 5, others: [{ a: 1 }, { a: 2 }] }],
  ['with texts that look like the end of a row', { rows: rows({ text: 'x"},{' }) }],
  ['with lists in its rows', { rows: rows({ parts: [{ a: 1 }, { a: 2 }] }) }],
  ['after something else', { total: 5, rows: rows() }],
  ['after a record with a list of the same name', { more: { rows: [row, row] }, rows: rows() }],
  ['with a row longer than a chunk', { rows: [row, { text: '长'.repeat(50_000) }, ...rows()] }],
  ['followed by a longer one', { rows: [row, row], others: rows() }],
])('parses a long list %s', async (_, reply) =>
  expect(await parse(JSON.stringify(reply))).toEqual(reply))

it('lets the browser draw between the chunks', async () => {
  const wait = vi.spyOn(globalThis, 'setTimeout')
  let time = 0
  vi.spyOn(performance, 'now').mockImplementation(() => time += 10)
  await parse(JSON.stringify({ total: 5, title: '首页', rows: rows() }))
  expect(wait.mock.calls.length).toBeGreaterThan(5)
})

// The surplus brace sits in the last piece, whose parsing error isn't caught.
it('refuses what is no JSON', () =>
  expect(parse(`${JSON.stringify({ rows: rows() })}}`)).rejects.toThrow(SyntaxError))
