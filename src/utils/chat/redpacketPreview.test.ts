/*
 * Checks the texts about red packets in the conversation list and in the chat itself, and when the
 * list shows them in red. Most notices vary one shared record, in which Ann (1) sent the packet
 * and Ben (2) opened it, so the viewer's number decides who is called 你.
 */
import { describe, expect, it } from 'vitest'
import {
  chatGrabLine,
  formatRedpacketSimpleContent,
  normalizeDialogRedpacketPreview,
  resolveMessagePreviewRed,
} from './redpacketPreview'

const redpacket = (value: object) => ({ type: 'redpacket', value })
/**
 * Builds the line as the parser expects it: the prefix, then the record as percent-encoded JSON.
 */
const grabLine = (record: object) => `RP_GRAB:${encodeURIComponent(JSON.stringify(record))}`
const grab = { rid: 5, gid: 9, su: 1, sn: 'Ann', ru: 2, rn: 'Ben' }

it.each([
  ['a remark with spaces', redpacket({ remark: ' 早安 ' }), '【Orvane红包】" 早安 "'],
  ['an empty remark', redpacket({ remark: '  ' }), '【Orvane红包】"恭喜发财，大吉大利"'],
  ['another card', { type: 'transfer', value: {} }, ''],
  ['no value', { type: 'redpacket' }, ''],
])('preview: %s', (_, special, text) => expect(formatRedpacketSimpleContent(special)).toBe(text))

describe('the conversation list', () => {
  // The encoded names are decoded twice: reading the line gives back %E4%B8%AD and A&amp;B, and
  // cleaning the names turns these into 中 and A&B. The broken line has the prefix but no readable
  // record, so it names nobody.
  it.each([
    ['the tag without a remark', '[红包]发出了一个红包', 1, '【Orvane红包】"恭喜发财，大吉大利"'],
    ['the tag with a remark', '[红包] 早安', 1, '【Orvane红包】"早安"'],
    ['a ready preview', ' 【Orvane红包】"a"', 1, ' 【Orvane红包】"a"'],
    ['another text', ' hello ', 1, ' hello '],
    ['the receiver', grabLine(grab), 2, '你领取了Ann的红包'],
    ['the sender', grabLine(grab), 1, 'Ben领取了你的红包'],
    ['a third member of the group', grabLine(grab), 3, ''],
    ['a private chat', grabLine({ ...grab, gid: 0 }), 3, 'Ben领取了Ann的红包'],
    ['no sender', grabLine({ gid: 0, ru: 2, rn: 'Ben' }), 3, 'Ben领取了红包'],
    ['no receiver', grabLine({ gid: 0, su: 1, sn: 'Ann' }), 3, '有人领取了Ann的红包'],
    ['encoded names', grabLine({ gid: 0, rn: '%E4%B8%AD', sn: 'A&amp;B' }), 3, '中领取了A&B的红包'],
    ['a broken line', 'RP_GRAB:{', 3, '有人领取了红包'],
  ])('shows %s', (_, text, viewer, shown) => expect(normalizeDialogRedpacketPreview(text, viewer)).toBe(shown))

  // The text decides only while the event is empty. In the last two rows it looks unclaimed, and
  // the event overrules it.
  it.each([
    ['an unclaimed packet', {}, '【Orvane红包】"a"', true],
    ['a claimed one', {}, '【Orvane红包】"a"已领取', false],
    ['a flag in the event', { redpacketUnclaimed: false }, '【Orvane红包】"a"', false],
    ['a state in the message', { raw: { special: redpacket({ grabed: 1 }) } }, '【Orvane红包】"a"', false],
  ])('in red: %s', (_, event, text, red) => expect(resolveMessagePreviewRed(event, text)).toBe(red))
})

// Viewer 3 gets no line in group 9 but does get one with gid 0, where an empty name is replaced by
// 用户.
it.each([
  ['the receiver', {}, 9, 2, '你领取了Ann的红包'],
  ['the sender of a lucky bag', { asset: 'netpoints' }, 9, 1, 'Ben领取了你的福袋'],
  ['somebody else in the group', {}, 9, 3, undefined],
  ['a sender who opened the own red packet', { ru: 1 }, 9, 1, '你领取了你的红包'],
  ['a private chat, without a name', { sn: '' }, 0, 3, 'Ben领取了用户的红包'],
])('the line in the chat for %s', (_, more, gid, viewer, text) =>
  expect(chatGrabLine({ message: grabLine({ ...grab, ...more }), gid }, viewer)?.text).toBe(text))
