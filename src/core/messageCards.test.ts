/*
 * Checks that a card's state is worked out from the message body and from the card already
 * attached to it. The tables call `cardOf` alone, while the last test takes one card from waiting
 * to answered through `answeredCard` and `readCard`.
 */
import { expect, it } from 'vitest'
import type { ChatMessage, MessageSpecial } from '@/shared/chat'
import { answeredCard, cardOf, mayBeOutdated, readCard } from './messageCards'

const request = (fields: object) => JSON.stringify({ type: 'contact_exchange_request', ...fields })
const shown = (value: object): MessageSpecial => ({ type: 'contact_exchange_request', value })

// A body with an `action` but no `status` overrides the attached card's status: "accept" beats
// "pending", yet `target_name` still comes from the card. With no type anywhere, `highmode` picks
// the reader.
it.each([
  ['no answer yet', request({}), undefined, { status: 'pending', exchange_type: 'phone' }],
  ['only an action', request({ action: 'reject' }), undefined, { status: 'rejected' }],
  ['an answer since its card was made', request({ action: 'accept' }), shown({ status: 'pending', target_name: 'Mei' }), { status: 'accepted', target_name: 'Mei' }],
  ['no type', '{"requester_uid":"5"}', { type: '', value: { status: 'accepted' } }, { requester_uid: 5, status: 'accepted' }],
  ['the card alone', '', shown({ status: 'accepted' }), { status: 'accepted' }],
  ['PHP notation', 'a:3:{s:4:"type";s:24:"contact_exchange_request";s:13:"requester_uid";i:5;s:6:"action";s:6:"accept";}', undefined, { requester_uid: 5, status: 'accepted' }],
])('a contact exchange with %s', (_, message, special, value) => {
  expect(cardOf({ highmode: 10, message, special })?.value).toMatchObject(value)
})

// A named but unknown type doesn't fall back to `highmode`, and "constructor" fails because only
// own keys of the readers count.
it.each([
  ['an unreadable body', 10, 'a:1:{s:4:"type";s:3:"abc";}'],
  ['a type that every object has', 10, '{"type":"constructor"}'],
  ['a written text that looks like a card', 1, request({})],
])('no card for %s', (_, highmode, message) => expect(cardOf({ highmode, message })).toBeUndefined())

it('an answered card keeps its fields, also when only its body is stored', () => {
  const inner = { type: 'operator_invite', value: { invite_id: '7', operator_nickname: 'Lin' } }
  const message = { id: 3, highmode: 42, message: JSON.stringify(inner), url: 'core::x' } as ChatMessage
  // An invite without a status reads as "pending".
  expect(mayBeOutdated(message)).toBe(true)
  const answered = answeredCard(message, { status: 'accepted', binding_id: 4 })
  expect(answered).toMatchObject({ url: '', special: { type: 'operator_invite', value: { invite_id: 7, operator_nickname: 'Lin', binding_id: 4, status: 'accepted' } } })
  // With `special` blanked, every field has to come back from the rewritten body.
  expect(readCard({ ...answered, special: { type: 'normal', value: '' } }).special).toEqual(answered.special)
  expect(mayBeOutdated(answered)).toBe(false)
})
