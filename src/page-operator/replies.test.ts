/*
 * Checks where the payload of a reply is found and how the site's own words replace the built-in
 * ones.
 */
import { expect, it } from 'vitest'
import { core } from '@/core'
import { payloadOf, tr, trWith } from './replies'

it.each([
  [{ message: { data: { a: 1 } } }, { a: 1 }],
  [{ data: { a: 1 } }, { a: 1 }],
  [{ message: 'ok', data: { a: 1 } }, undefined],
  [null, undefined],
])('payload of %j', (reply, payload) => expect(payloadOf(reply)).toEqual(payload))

it('takes the site\'s words and puts names in as they are', () => {
  core.langs = { ...core.langs, a: '', b: '与{nickname}{nickname}' }
  // The empty word falls back to "旧". "$&" must arrive literally, though `String.replace` gives it
  // a special meaning, and only the first placeholder is filled.
  expect([tr('a', '旧'), trWith('b', '', '{nickname}', '$&')]).toEqual(['旧', '与$&{nickname}'])
})
