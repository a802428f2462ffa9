/*
 * Checks Dialect by parsing its JSON again, so that types and missing fields are compared rather
 * than text.
 */
import { expect, it } from 'vitest'
import { Dialect } from './dialect'

/**
 * The text '0' must stay a text, and the empty message must survive "absent", unlike bio and
 * labels. Only "strict" drops quotemid.
 */
const reply = { message: '', type: 'success', uid: 7, online: true, seen: 0, name: '0', bio: '', labels: [], place: {}, rows: ['', 0], quotemid: 3 }

it.each([
  ['', reply],
  ['full', { message: '', type: 'success', uid: '7', online: '1', seen: '0', name: '0', place: [], rows: ['', '0'] }],
  ['digits,nulls', { ...reply, online: 1, bio: null, labels: null, place: [] }],
])('writes a reply in the dialect "%s"', (names, expected) => {
  const dialect = new Dialect()
  dialect.choose(names)
  expect(JSON.parse(dialect.stringify(reply))).toEqual(expected)
})

it('leaves out the fields that only this server sends with a route', () => {
  const dialect = new Dialect()
  dialect.choose('strict')
  const record = { id: 1, logs: [{ id: 2, num: 5 }] }
  // The path logs.id passes through the list, so the outer id stays.
  expect(JSON.parse(dialect.stringify(record, 'credit/record'))).toEqual({ id: 1, logs: [{ num: 5 }] })
  expect(JSON.parse(dialect.stringify(record, 'credit'))).toEqual(record)
})
