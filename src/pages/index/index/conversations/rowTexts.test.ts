/*
 * Checks the text helpers of the conversation rows and the message previews against tables of
 * inputs and expected texts. The clock stands still at 10:30 on 13 March 2024, a Wednesday, so
 * that the expected weekday and dates stay valid. Times are built by one helper in seconds, and
 * one case multiplies them to cover servers that send milliseconds.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { formatMessagePreview } from './messagePreview'
import { firstGroupTag, formatDialogTime, formatNoread, groupNameColor, groupTagFontSize, truncatePreview } from './rowTexts'

// Months count from 0, so 2 is March. Replacing just Date leaves the real timers running.
beforeEach(() => { vi.useFakeTimers({ now: new Date(2024, 2, 13, 10, 30), toFake: ['Date'] }) })
afterEach(() => { vi.useRealTimers() })

const seconds = (...date: [number, number, number, number, number]) => new Date(...date).getTime() / 1000

it.each([
  ['today', seconds(2024, 2, 13, 0, 5), '00:05'],
  ['today, in milliseconds', seconds(2024, 2, 13, 9, 41) * 1000, '09:41'],
  ['a phone whose clock is slow', seconds(2024, 2, 14, 9, 41), '09:41'],
  ['a minute before midnight', seconds(2024, 2, 12, 23, 59), '昨天'],
  ['six days ago', seconds(2024, 2, 7, 0, 0), '星期四'],
  ['a week ago', seconds(2024, 2, 6, 23, 0), '3月6日'],
  ['last year', seconds(2023, 2, 7, 8, 0), '23/3/7'],
  ['no time', 0, '刚刚'],
])('time: %s', (_, addtime, text) => {
  expect(formatDialogTime({ addtime, dateline: 0, datetime: '刚刚' })).toBe(text)
})

/**
 * PHP counts bytes: three Chinese characters of 3 bytes each and five ASCII characters make 14.
 * The title contains quotes and a semicolon, so a search for the closing quote would cut it short.
 */
const course = 'a:2:{s:3:"url";s:26:"group/course-detail?id=123";s:5:"title";s:14:"写"作";课12";s:1:"x";s:0:"";}'

it.each([
  [null, ''],
  ['你好', '你好'],
  [course, '【群课程】写"作";课12'],
  ['<p>RP_GRAB:{"rid":1,"su":7,"sn":"a","ru":2,"rn":"b"}</p>', 'b领取了你的红包'],
  ['group/course-detail s:', '【群课程】'],
  ['[群课程]写作', '【群课程】写作'],
  ['{"type":"proxy_pay_order"}', '[待付款订单]'],
  ['{"type":"task_notification","message":"x"}', '收到新好友请求，请及时点击确认'],
  ['task_notification', '人脉智能推荐'],
  ['{"type":"contact_exchange_reply"}', '交换请求已处理'],
  ['[红包] 新年好', '【Orvane红包】"新年好"'],
])('preview of %s', (message, text) => {
  expect(formatMessagePreview(message, 7)).toBe(text)
  // Rows that were formatted before can pass through the formatter again, so its own output must
  // come back unchanged.
  expect(formatMessagePreview(text, 7)).toBe(text)
})

// In the emoji case, 15 characters and the emoji's two code units make 17. The cut after unit 16
// would split the emoji, so its first half goes too.
it.each([
  ['汉'.repeat(16), '汉'.repeat(16)],
  ['汉'.repeat(17), `${'汉'.repeat(16)}...`],
  ['a'.repeat(32), 'a'.repeat(32)],
  ['a'.repeat(33), `${'a'.repeat(32)}...`],
  [`${'汉'.repeat(15)}😀好`, `${'汉'.repeat(15)}...`],
  ['  one\n\r\ttwo   three ', 'onetwo three'],
])('one line of 16 characters: %s', (text, line) => expect(truncatePreview(text, 16)).toBe(line))

it('shortens counts and tags', () => {
  // A tag of five characters is cut to four plus the ellipsis. That is again five long, beyond the
  // table of sizes, hence 15.
  expect([0, 7, 99, 150, -1].map(formatNoread)).toEqual(['', '7', '99', '99+', ''])
  const tag = firstGroupTag({ type: 'group', tags: ' ,学习交流群,x' })
  expect([tag, groupTagFontSize(tag), groupTagFontSize('读书')]).toEqual(['学习交流…', 15, 20])
  expect(firstGroupTag({ type: 'normal', tags: 'x' })).toBe('')
})

it('takes only real colours for group names', () => {
  expect(groupNameColor(' #0af ', '#123456')).toBe('#0af')
  expect(groupNameColor('', '#123456')).toBe('#123456')
  // The first setting that isn't blank decides. If it is no valid colour, the next one isn't
  // tried.
  expect(groupNameColor('#12345', '#123456')).toBeUndefined()
})
