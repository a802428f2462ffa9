/*
 * Checks how the address and id of a voice message decide its source, by comparing the kind, or
 * the reason of an error, with a table.
 */
import { expect, it } from 'vitest'
import type { ChatMessage } from '@/shared/chat'
import { resolveVoicePlaybackSource } from './voiceSource'

// The same relative path gives "refresh" for 1234 but an error for "temp1", because a refresh
// needs an id from the server.
it.each([
  ['HTTPS://a.test/1.m4a', 4, 'inner'],
  ['blob:http://a.test/1', 'temp1', 'inner'],
  ['/storage/1.mp3', 4, 'inner'],
  ['images/3/1.mp3', 1234, 'refresh'],
  ['images/3/1.mp3', 'temp1', 'relative_source_without_id'],
  ['images/../1.mp3', 4, 'invalid_relative_source'],
  ['images//1.mp3', 4, 'invalid_relative_source'],
  ['images/1 2.mp3', 4, 'invalid_relative_source'],
  ['1.mp3', 4, 'invalid_relative_source'],
  ['javascript:alert(1)', 4, 'unsupported_scheme'],
  ['//a.test/1.mp3', 4, 'unsupported_scheme'],
  [' ', 4, 'empty_source'],
])('the source of %j of message %s', (message, id, expected) => {
  const source = resolveVoicePlaybackSource({ id: id as ChatMessage['id'], highmode: 5, message })
  expect(source.kind === 'error' ? source.reason : source.kind).toBe(expected)
})
