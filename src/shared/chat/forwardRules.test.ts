/*
 * Checks which messages may be forwarded one by one or merged, and how a long comment is cut.
 */
import { describe, expect, it } from 'vitest'
import { kinds } from '../chat'
import { cutComment, filterByMode } from './forwardRules'

describe('which messages may be forwarded', () => {
  const text = { id: 7, uid: 2, highmode: kinds.text }

  // The last two columns are the reasons expected for `each` and `merge`; an empty one means that
  // the message is kept. The id '7' passes because it converts to a number, whereas 'temp1'
  // doesn't.
  it.each([
    ['a text', text, '', ''],
    ['a text without a kind', { id: '7', uid: 2 }, '', ''],
    ['a place', { ...text, highmode: kinds.location }, '', ''],
    ['a voice', { ...text, highmode: kinds.voice }, '', 'voice_not_mergeable'],
    ['a merged record', { ...text, highmode: kinds.forwardBundle }, '', 'merged_bundle_not_mergeable'],
    ['a red packet', { ...text, highmode: kinds.redpacket }, 'redpacket_not_forwardable', 'redpacket_not_forwardable'],
    ['a recalled message', { ...text, highmode: kinds.image, special: { type: 'revoked' } }, 'revoked_message', 'revoked_message'],
    ['a line of the system', { ...text, uid: 0 }, 'system_message', 'system_message'],
    ['a message that isn\'t stored yet', { ...text, id: 'temp1' }, 'message_not_persisted', 'message_not_persisted'],
  ])('%s', (_, message, alone, merged) => {
    const reason = (mode: 'each' | 'merge') => filterByMode([message], mode).skipped[0]?.reason ?? ''
    expect([reason('each'), reason('merge')]).toEqual([alone, merged])
  })
})

it('never cuts an emoji in half', () => {
  // Each of these emojis takes two UTF-16 units, so cutting at 200 units would leave only 100 of
  // them.
  expect(cutComment('😀'.repeat(201))).toBe('😀'.repeat(200))
})
