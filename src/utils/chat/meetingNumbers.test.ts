/*
 * Checks how meeting numbers are recognised in a message, both as one flat text and as logical
 * lines that keep their formatting. Two helpers reduce the results to bare numbers or to visible
 * strings, so that a table row can state an input and its outcome directly. The last tests hold
 * the limit per message and the running time on large malformed input.
 */
import { expect, it } from 'vitest'
import { type MeetingLine, parseMeetingLogicalLines } from './meetingLines'
import { parseMeetingSegments } from './meetingNumbers'

/**
 * Other segments give an empty array, so a text without a number leaves index 0 undefined, as two
 * rows below expect.
 */
const numbers = (text: string) => parseMeetingSegments(text).flatMap(segment => segment.type === 'meeting' ? [segment.normalized] : [])

// The label decides the length: 腾讯会议 accepts 11 digits in a row, 会议号 at most 10. As no digit may
// follow a match, 会议号 with 11 digits gives nothing instead of a number cut short.
it.each([
  ['腾讯会议：123 456 789', '123456789'],
  ['#腾讯会议号:123-4567-8901', '12345678901'],
  ['腾讯会议12345678901', '12345678901'],
  ['会议号12345678901', undefined],
  ['会议室号 1234567890', '1234567890'],
  ['会议号123456789x', '123456789'],
  ['meeting id: 123–456–789', '123456789'],
  ['Meeting No.123456789', '123456789'],
  ['电话123456789', undefined],
])('%s holds %s', (text, number) => expect(numbers(text)[0]).toBe(number))

/**
 * Formatted parts are compared with their tags and the others by their text, so a row shows where
 * formatting survives and that a number split by tags comes out whole.
 */
const shown = (lines: MeetingLine[]) => lines.map(line => line.segments.map(segment => segment.type === 'html' ? segment.html : segment.text))

it.each([
  ['formatting around a number', '<p><b>Hi</b> 会议号<i>123</i>456789</p>', [['<b>Hi</b>', ' 会议号123456789']]],
  ['an empty paragraph', '<p>a</p><p><br></p><p>b</p>', [['a'], [], ['b']]],
  ['breaks between paragraphs', '<p>a</p><br><br><p>b</p>', [['a'], [], [], ['b']]],
  ['loose text', 'a<br><br>b', [['a'], [], ['b']]],
  ['nested divisions', '<div><div>a</div>b</div>', [['a'], ['b']]],
  ['an open element at a break', '<b>a<br>会议号123456789 b</b>', [['a'], ['会议号123456789', '<b> b</b>']]],
  ['a face behind a number', '会议号123456789<img src="f">', [['会议号123456789', '<img src="f">']]],
  ['escaped characters', '&lt;b&gt;会议号123456789 &amp; &#20013;', [['&lt;b&gt;', '会议号123456789', ' &amp; &#20013;']]],
  ['plain lines', 'a < b\n会议号123456789', [['a < b'], ['会议号123456789']]],
])('lines: %s', (_, message, lines) => expect(shown(parseMeetingLogicalLines(message))).toEqual(lines))

it('closes open elements at the end of each line', () => {
  expect(parseMeetingLogicalLines('<b>a<br>b</b>').map(({ html }) => html)).toEqual(['<b>a</b>', '<b>b</b>'])
})

it('links at most five numbers of a message', () => {
  // Each paragraph gets its own nine-digit number, 123456780 to 123456786. All seven are valid, so
  // only the limit makes the last two false.
  const lines = parseMeetingLogicalLines(Array.from({ length: 7 }, (_, i) => `<p>会议号12345678${i}</p>`).join(''))
  expect(lines.map(({ hasMeeting }) => hasMeeting)).toEqual([true, true, true, true, true, false, false])
})

// In the row of blanks no digit follows the label, so the pattern runs over all the blanks before
// it gives up.
it.each([
  ['unclosed paragraphs', '<p>'.repeat(160_000)],
  ['tags without an end', '<a '.repeat(160_000)],
  ['blanks', `会议号${' '.repeat(400_000)}`],
  ['open elements over many lines', '<b>'.repeat(20_000) + '\n'.repeat(20_000)],
])('parses quickly: %s', (_, message) => {
  // Linear parsing takes 0.2 s, quadratic parsing takes minutes. The limit leaves room for busy machines.
  const start = performance.now()
  parseMeetingLogicalLines(message)
  parseMeetingSegments(message)
  expect(performance.now() - start).toBeLessThan(10_000)
})
