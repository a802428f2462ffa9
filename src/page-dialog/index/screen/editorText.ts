import { plainTextToChatHtml } from '@/shared/chat/chatText'
import type { EditorContents } from './editor'

interface Face { face: string }
type Line = (string | Face)[]

const blocks = new Set(['DIV', 'P', 'LI', 'H1', 'H2', 'H3', 'H4', 'BLOCKQUOTE', 'PRE'])

/**
 * The lines below a node. Depending on the browser, a new line is a block element, a <br> or a line feed, and an empty
 * last line has an additional invisible <br>.
 */
function readLines(root: Node): Line[] {
  const lines: Line[] = []
  let line: Line = []

  function endLine() {
    lines.push(line)
    line = []
  }

  function endBlock() {
    if (line.length)
      endLine()
  }

  function readText(text: string) {
    const [first = '', ...others] = text.replaceAll('\u00A0', ' ').split(/\r?\n/)
    if (first)
      line.push(first)
    for (const other of others) {
      endLine()
      if (other)
        line.push(other)
    }
  }

  function read(node: Node) {
    if (node.nodeType === Node.TEXT_NODE)
      return readText(node.nodeValue ?? '')
    if (!(node instanceof Element) || node.matches('script, style'))
      return
    if (node.tagName === 'BR')
      return endLine()
    if (node.matches('img.layim-chat-face'))
      return void line.push({ face: node.getAttribute('src') ?? '' })
    if (!blocks.has(node.tagName))
      return node.childNodes.forEach(read)
    endBlock()
    node.childNodes.forEach(read)
    endBlock()
  }

  root.childNodes.forEach(read)
  endBlock()
  return lines
}

export function faceElement(src: string): HTMLImageElement {
  const image = document.createElement('img')
  image.setAttribute('src', src)
  image.setAttribute('height', '26px')
  image.setAttribute('style', 'vertical-align: middle')
  image.setAttribute('class', 'layim-chat-face')
  return image
}

export function readContents(root: Node): EditorContents {
  const lines = readLines(root)
  if (!lines.length)
    lines.push([])
  const html = (part: string | Face) => typeof part === 'string' ? plainTextToChatHtml(part) : faceElement(part.face).outerHTML
  const text = (part: string | Face) => typeof part === 'string' ? part : ''
  return {
    html: lines.map(line => `<p>${line.map(html).join('') || '<br>'}</p>`).join(''),
    text: lines.map(line => `${line.map(text).join('')}\n`).join(''),
  }
}

/**
 * Text, line breaks and emojis of any HTML, as nodes for the editor. Safe for untrusted HTML: it runs no scripts and
 * loads nothing.
 */
export function contentNodes(html: string): Node[] {
  const lines = readLines(new DOMParser().parseFromString(html, 'text/html').body)
  const nodes = lines.flatMap((line, at): Node[] => [
    ...at ? [document.createElement('br')] : [],
    ...line.map(part => typeof part === 'string' ? document.createTextNode(part) : faceElement(part.face)),
  ])
  if (lines.length > 1 && !lines.at(-1)?.length)
    nodes.push(document.createElement('br'))
  return nodes
}
