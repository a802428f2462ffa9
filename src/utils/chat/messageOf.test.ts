/*
 * Checks that a reply's message is converted to the types of a chat message, and that an error
 * text yields no message.
 */
import { expect, it } from 'vitest'
import { messageOf } from './messageOf'

it('reads "grabed" as a boolean, and returns undefined for an error', () => {
  // The string '0' is truthy, so an unconverted flag would read as set.
  const special = { type: 'redpacket', value: { id: 3, remark: '1', grabed: '0' } }
  expect(messageOf({ type: 'success', message: { id: '5', uid: '2', special } }))
    .toMatchObject({ id: 5, uid: 2, special: { value: { id: 3, remark: '1', grabed: false } } })
  expect(messageOf({ type: 'error', message: '找不到该消息' })).toBeUndefined()
})
