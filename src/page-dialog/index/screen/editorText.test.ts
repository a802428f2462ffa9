/*
 * Checks both directions of the editor's conversion: `readContents` turns the editor's nodes into
 * the HTML and text to send, and `contentNodes` turns HTML back into nodes.
 */
import { expect, it } from 'vitest'
import { contentNodes, readContents } from './editorText'

/**
 * The attributes have the same order and values as in `faceElement`, because the tests compare
 * HTML as strings.
 */
const face = '<img src="https://cdn.test/1.gif" height="26px" style="vertical-align: middle" class="layim-chat-face">'

function read(html: string) {
  const box = document.createElement('div')
  box.innerHTML = html
  return readContents(box)
}

// Browsers create different HTML for the same input. The sent message has to be the same.
it.each([
  ['nothing', '<br>', '<p><br></p>', '\n'],
  ['line breaks with an invisible one at the end', '一<br>二<br><br>', '<p>一</p><p>二</p><p><br></p>', '一\n二\n\n'],
  ['line feeds', '一\n\n二\n\n', '<p>一</p><p><br></p><p>二</p><p><br></p>', '一\n\n二\n\n'],
  ['a block for each new line', '一<div>二</div><div><br></div>', '<p>一</p><p>二</p><p><br></p>', '一\n二\n\n'],
  ['markup that was typed', '&lt;b&gt; &amp;amp;', '<p>&lt;b&gt; &amp;amp;</p>', '<b> &amp;\n'],
  ['blanks in a row', ' a  b', '<p>&nbsp;a &nbsp;b</p>', ' a  b\n'],
  ['a face between words', `看${face}吧`, `<p>看${face}吧</p>`, '看吧\n'],
])('reads %s', (_, inside, html, text) => {
  expect(read(inside)).toEqual({ html, text })
})

// The empty last line is the critical case: `contentNodes` adds a second line break for it, since
// reading takes one break as the end of the line before.
it.each([
  ['lines and faces', `<p>一${face}</p><p><br></p><p>&nbsp;二</p><p><br></p>`],
  ['typed markup', '<p>&lt;img src=x onerror=alert(1)&gt;</p>'],
])('restores %s unchanged', (_, html) => {
  const box = document.createElement('div')
  box.append(...contentNodes(html))
  expect(readContents(box).html).toBe(html)
})

it('inserts only text, line breaks and emojis from untrusted HTML', () => {
  const box = document.createElement('div')
  box.append(...contentNodes('<a href="javascript:1">去<b>看</b></a><img src="x" onerror="alert(1)"><script>1</script><br>好'))
  expect(box.innerHTML).toBe('去看<br>好')
})
