/*
 * Pins where `operatorPayloadOf` looks for the payload: a text in `message` hides the `data`
 * beside it.
 */
import { expect, it } from 'vitest'
import { operatorPayloadOf } from './operatorRequests'

it.each([
  [{ message: { data: { a: 1 } } }, { a: 1 }],
  [{ data: { a: 1 } }, { a: 1 }],
  [{ message: 'ok', data: { a: 1 } }, undefined],
  [null, undefined],
])('payload of %j', (reply, payload) => expect(operatorPayloadOf(reply)).toEqual(payload))
