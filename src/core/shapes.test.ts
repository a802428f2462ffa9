/*
 * Checks how replies and texts written by members are converted to a declared type. Most cases
 * pass a loosely encoded value through the shape of a list of persons and compare the whole
 * result, so a field that is wrongly added or lost fails as well. The later ones cover unions,
 * long lists taken in chunks, and reading without trusting the form. The shapes exist only where
 * the build step has replaced shapeOf, which otherwise throws.
 */
import { expect, it, vi } from 'vitest'
import type { ServerReply } from './reply.dto'
import { shapeOf, shaped } from './shapes'
import { state } from './state'

interface Person {
  uid: number
  nickname: string
  isfriend: boolean
  phone?: string
  remark: string | null
  /** left out by servers that don't know it */
  size?: string | null
  /** from a form, where members write what they like */
  value?: string | number
  icon?: { size: number } | ''
  friends: Person[]
  place?: { street: string, floors: number[] }
  /**
   * A map has no required field, so an empty list sent for it becomes {}. The same list drops
   * `place`, whose street is required, and makes `order` null.
   */
  labels?: Record<string, number>
  marks?: Record<number, boolean>
  order?: { status: number } | null
}

const shape = shapeOf<{ list: Person[], total: number } | ServerReply>()
/**
 * take changes records and lists in place, so it gets a clone and the test data stays as written.
 */
const taken = (reply: unknown) => shape.take(structuredClone(reply))
const nobody = { uid: 0, nickname: '', isfriend: false, remark: null, friends: [] }

// Each row has a title, the person as sent and the person expected. Commas are removed only
// between full groups of three digits: "-1,234,567.50" gives -1234567.5, while "12,34" stays a
// text.
it.each([
  ['numbers as text, and texts as numbers', { uid: '7', nickname: 123, phone: 13800000001, isfriend: '0', friends: [{ uid: '8' }] }, { ...nobody, uid: 7, nickname: '123', phone: '13800000001', friends: [{ ...nobody, uid: 8 }] }],
  ['amounts with grouped digits', { uid: '-1,234,567.50', friends: [{ uid: '12,34' }] }, { ...nobody, uid: -1234567.5, friends: [{ ...nobody, uid: '12,34' }] }],
  ['switches', { isfriend: 1, uid: true }, { ...nobody, isfriend: true, uid: 1 }],
  ['what members wrote', { nickname: '0', remark: '12', value: '007' }, { ...nobody, nickname: '0', remark: '12', value: '007' }],
  ['nothing as null or an empty text', { uid: '', isfriend: null, friends: '', phone: null, place: '' }, { ...nobody, phone: undefined, place: undefined }],
  ['a missing field and an empty one', { size: null, order: null }, { ...nobody, size: null, order: null }],
  ['an empty list in place of a record or a map', { place: [], order: [], labels: [] }, { ...nobody, place: undefined, order: null, labels: {} }],
  ['a map with numbers as keys', { marks: { 7: '1', 8: '0' } }, { ...nobody, marks: { 7: true, 8: false } }],
  ['a list that has lost a row', { friends: { 0: { uid: 1 }, 2: { uid: 3 } } }, { ...nobody, friends: [{ ...nobody, uid: 1 }, { ...nobody, uid: 3 }] }],
  ['one of several kinds', { icon: { size: '4' }, labels: { a: '1' } }, { ...nobody, icon: { size: 4 }, labels: { a: 1 } }],
  ['a record in place of a text or a number', { nickname: { toString: 1 }, uid: [1], phone: { a: 1 } }, { ...nobody, phone: undefined }],
  ['a text in place of a record', { icon: '' }, { ...nobody, icon: '' }],
])('converts %s', (_, row, person) => {
  // toEqual ignores keys that are undefined, so `phone: undefined` also matches a field that was
  // deleted.
  expect(taken({ list: [row], total: '1' })).toEqual({ list: [person], total: 1 })
})

it('leaves refusals, texts and null unchanged', () => {
  for (const reply of [{ message: 'no', type: 'error' }, 'ok', null])
    expect(taken(reply)).toEqual(reply)
  // An empty list is no refusal: it counts as an empty record and gets all defaults.
  expect(taken([])).toEqual({ list: [], total: 0 })
})

it('restores only empty lists in a success, which needn’t name what it didn’t change', () => {
  expect(taken({ type: 'success', message: '' })).toEqual({ type: 'success', message: '', list: [] })
})

// Without the filter, [] would become a person with empty fields, and null and '' would stay in
// the list.
it('drops empty entries from a list of records', () => {
  expect(taken({ list: [null, { uid: '1' }, [], ''], total: 1 })).toEqual({ list: [{ ...nobody, uid: 1 }], total: 1 })
})

it('restores an empty list that only one record of a union has', () => {
  const union = shapeOf<{ unchanged: true } | { unchanged: false, total: number, rows: number[] }>()
  expect(union.take({ unchanged: '0', total: '0' })).toEqual({ unchanged: false, total: 0, rows: [] })
})

it('converts a long list in chunks, and rejects when another member signs in meanwhile', async () => {
  // Each chunk takes longer than the browser may wait.
  let time = 0
  vi.spyOn(performance, 'now').mockImplementation(() => time += 100)
  const ask = () => shaped(shape, Promise.resolve({ list: Array.from({ length: 250 }, (_, uid) => ({ uid: `${uid}` })), total: '250' } as never))
  expect(await ask()).toEqual({ list: Array.from({ length: 250 }, (_, uid) => ({ ...nobody, uid })), total: 250 })

  state.userinfo = { ...state.userinfo, uid: 7 }
  const late = expect(ask()).rejects.toThrow('session')
  // Lets the conversion start and note uid 7 before the member changes. The check after the last
  // chunk then finds 8.
  await Promise.resolve()
  state.userinfo = { ...state.userinfo, uid: 8 }
  await late
})

it('turns a card that is sent as a record into its JSON text', () => {
  const card = { type: 'operator_invite', invite_id: 5 }
  expect(shapeOf<{ id: number, message: string }>().take({ id: 1, message: card })).toEqual({ id: 1, message: JSON.stringify(card) })
})

it('reads what a member has written as a copy in its declared type', () => {
  const written = { type: 'error', message: '', total: { toString: 1 }, list: [{ uid: '7' }] }
  // read fills in all defaults even though the text calls itself an error, for which take would
  // add none. So the misplaced total becomes 0 instead of vanishing.
  const page = shapeOf<{ list: Person[], total: number }>()
  expect([page.read(written), page.read(JSON.stringify(written))].map(({ list, total }) => [list[0]?.uid, total])).toEqual([[7, 0], [7, 0]])
  expect(page.read('[]')).toEqual({ list: [], total: 0 })
})
