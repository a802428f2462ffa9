/*
 * Mounts message rows that differ in a few fields from one received text, and checks what the
 * member sees and which events reach the host. The helpers for transfer remarks and operator
 * notices are called directly, without a row. Fake timers drive the retries of the video poster.
 */
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import type { ChatMessage } from '@/shared/chat'
import { blankMessage } from '@/shared/chat/blankMessage'
import Msglist from '../msglist.vue'
import { bindNoticeText } from './bindNoticeText'
import { transferRemark } from './transferRemark'
import type { MsglistProps } from './types'

vi.mock('@/components/basics/RichText.vue', () => ({ default: { props: ['html'], template: '<p>{{ html }}</p>' } }))
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * The nickname contains tags on purpose: `text()` returns them only if the name is rendered as
 * text. Rendered as HTML, it would read just "Ann".
 */
const text = blankMessage({ id: 27, uid: 2, touid: 1, nickname: '<i>Ann</i>', highmode: 1, message: 'hello', poster: '/poster.jpg' })
const own = { uid: 1 }

/**
 * By default member 1 views a message from member 2 in an open conversation. Overrides are merged
 * one level deep, so a given `special` replaces the whole object.
 */
function draw(message: Partial<ChatMessage> = {}, props: Partial<MsglistProps> = {}) {
  return mount(Msglist, { props: { message: { ...text, ...message }, userId: 1, chatevel: true, showRead: true, ...props } })
}

// The name appears in groups and outside conversations, but not on the member's own messages. A
// `userId` of -1 matches no sender, so even those count as received.
it.each([
  ['a private chat', {}, {}, undefined],
  ['a group', { gid: 4 }, {}, '<i>Ann</i>'],
  ['elsewhere', {}, { chatevel: false }, '<i>Ann</i>'],
  ['an own message', { ...own, gid: 4 }, {}, undefined],
  ['an own message seen as nobody', own, { userId: -1, chatevel: false }, '<i>Ann</i>'],
])('the sender\'s name in %s', (_, message, props, name) => {
  const label = draw(message, props).find('.name')
  expect(label.exists() ? label.text() : undefined).toBe(name)
})

// `isread` works as a flag in a private chat and as a number of readers in a group: 3 gives
// "3人已读". Zero gives "未读" in private, but no mark in a group.
it.each([
  ['unread', own, {}, '未读'],
  ['read', { ...own, isread: 1 }, {}, undefined],
  ['three readers', { ...own, isread: 3 }, { dialogtype: 'group' }, '3人已读'],
  ['no readers', own, { dialogtype: 'group' }, undefined],
  ['another\'s', {}, {}, undefined],
  ['marks switched off', own, { showRead: false }, undefined],
  ['being sent', { ...own, id: 'temp1' as const, status: 0 }, {}, undefined],
  ['failed', { ...own, id: 'temp1' as const, status: -1 }, {}, undefined],
])('the read mark: %s', (_, message, props, mark) => {
  const label = draw(message, props).find('.mark')
  expect(label.exists() ? label.text() : undefined).toBe(mark)
})

it.each(['', 'normal'])('shows a text whose special type is "%s"', (type) => {
  expect(draw({ special: { type } }).get('.content').text()).toBe('hello')
})

it('can resend a failed message', async () => {
  const row = draw({ ...own, id: 'temp1', status: -1 })
  await row.get('.failed').trigger('click')
  expect(row.emitted('resend')).toEqual([['temp1']])
})

it('highlights the message given by the host', () => {
  expect(draw({}, { highlightMid: 27 }).find('.highlighted').exists()).toBe(true)
  // A `highlightMid` of 0 must match nothing, including a message that still has its temporary id.
  expect(draw({ id: 'temp1' }, { highlightMid: 0 }).find('.highlighted').exists()).toBe(false)
})

it('retries a missing video poster six times, every 4 s', async () => {
  const row = draw({ highmode: 2, vid: 5 })
  const poster = row.get('.video img')
  // The set keeps each address once, in order of first use. Rounds 1 to 7 see the plain address
  // and reloads 1 to 6; rounds 8 to 10 must add nothing new.
  const requested = new Set<string | undefined>()
  for (let i = 0; i < 10; i++) {
    requested.add(poster.attributes('src'))
    await poster.trigger('error')
    await vi.advanceTimersByTimeAsync(4000)
  }
  expect([...requested]).toEqual(['/poster.jpg', ...[1, 2, 3, 4, 5, 6].map(time => `/poster.jpg?reload=${time}`)])
})

it('opens a red packet in its conversation, and elsewhere goes to the conversation', async () => {
  const special = { type: 'redpacket', value: { id: 9, remark: '早安' } }
  const row = draw({ highmode: 6, special }, { msgindex: 3 })
  await row.get('.money').trigger('click')
  expect(row.emitted('dospecial')).toEqual([[{ type: 'showredpacket', index: 3, value: 9 }]])
  // `draw` copies only the outer message, so this is still the object that the row received, and
  // the preview text written into it is visible here.
  expect(special).toMatchObject({ simpleContent: '【Orvane红包】"早安"' })

  // Replaces the navigation, so the test can read the target without leaving the page.
  const navito = vi.spyOn(core, 'navito').mockReturnValue(undefined)
  const elsewhere = draw({ highmode: 6, special }, { chatevel: false, chatid: 4, dialogtype: 'group' })
  await elsewhere.get('.money').trigger('click')
  expect(elsewhere.emitted('dospecial')).toBeUndefined()
  expect(navito).toHaveBeenCalledWith('dialog/index', { cid: 4, type: 'group' })
})

// The summary is cut only when amount, fee and received sum all follow each other at the end. The
// third remark has just an amount and stays whole.
it.each([
  ['谢谢 · 发100.00·手续费1.00·实收99.00元', '谢谢'],
  ['发100·手续费1·实收99元', ''],
  ['发100元给你', '发100元给你'],
])('remark of a transfer: %s', (written, shown) => expect(transferRemark(written)).toBe(shown))

const notice = { type: 'operator_bind_notice', user_uid: 1, user_text: 'yours', operator_text: 'theirs' }

// The notice may come as an object in `special.value` or as JSON in `message`. Viewer 1 equals
// `user_uid` and gets the member's text, viewer 2 the operator's. An empty JSON body falls through
// to the default text.
it.each([
  ['the member', { value: notice }, '', 1, 'yours'],
  ['the operator', { value: '' }, JSON.stringify(notice), 2, 'theirs'],
  ['the old text', { value: '' }, '您已与专属运营师终身绑定，开启陪跑服务', 1, '您已与专属运营师建立终身陪跑关系，开启陪跑服务'],
  ['an empty body', { value: '' }, '{}', 1, '陪跑服务已开启'],
])('the text about a new operator: %s', (_, special, message, viewer, shown) => {
  expect(bindNoticeText({ special: { type: 'normal', ...special }, message }, viewer)).toBe(shown)
})
