/*
 * Checks the conversion between typed text and chat HTML in each direction, and then both in
 * sequence.
 */
import { expect, it } from 'vitest'
import { htmlToPlainText, plainTextToChatHtml } from './chatText'

// A leading run of spaces is replaced completely, while an inner run keeps its first space as a
// normal one.
it.each([
  ['leading and inner spaces', 'one\r\n  a  b', 'one<br>&nbsp;&nbsp;a &nbsp;b'],
  ['markup that was typed', '<b> & "c"', '&lt;b&gt; &amp; "c"'],
  ['a number', 0, '0'],
  ['nothing', undefined, ''],
])('typed text to chat HTML: %s', (_, text, html) => expect(plainTextToChatHtml(text)).toBe(html))

// References are decoded once, so `&amp;lt;` ends as `&lt;` and not as "<".
it.each([
  ['an empty paragraph', '<p>one</p><p></p><p>three</p>', 'one\n\nthree'],
  ['many line breaks', 'a<br><BR /><br/><br>b', 'a\n\nb'],
  ['character references', '&lt;b&gt; &copy; &#20013;&#x6587; &#0; a&#160;b&NBSP;c &amp;lt;', '<b> &copy; 中文 &#0; a b c &lt;'],
  ['a "<" that starts no tag', '<i>1</i> < 2', '1 < 2'],
  ['a number', 0, '0'],
  ['nothing', null, ''],
])('chat HTML to text: %s', (_, html, text) => expect(htmlToPlainText(html)).toBe(text))

it('keeps words, spaces and lines on the way there and back', () => {
  // Has no outer spaces and no more than one empty line in a row, since the way back would trim or
  // shorten these.
  const text = 'a  b\n   <c> & "d"\n\ne'
  expect(htmlToPlainText(plainTextToChatHtml(text))).toBe(text)
})
