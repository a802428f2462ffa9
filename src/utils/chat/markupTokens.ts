export interface Token {
  kind: 'text' | 'opening' | 'closing' | 'comment'
  /** the original text of the token */
  markup: string
  /** the tag's name in lower case */
  name?: string
}

const voidElements = new Set(['area', 'base', 'br', 'col', 'embed', 'hr', 'img', 'input', 'link', 'meta', 'param', 'source', 'track', 'wbr'])
const mediaElements = new Set(['canvas', 'embed', 'image', 'img', 'svg', 'video', 'audio'])

export function isMedia({ kind, name = '' }: Token): boolean {
  return kind === 'opening' && mediaElements.has(name)
}

/** Splits HTML into tags, comments and the text between them. */
export function* tokens(markup: string): Generator<Token> {
  const lastComment = markup.lastIndexOf('-->')
  let textStart = 0
  let start = markup.indexOf('<')
  while (start >= 0) {
    const isComment = markup.startsWith('<!--', start) && start < lastComment
    const mark = isComment ? '-->' : '>'
    const end = markup.indexOf(mark, start)
    if (end < 0)
      break
    const tag = markup.slice(start, end + mark.length)
    const [, slash = '', name = ''] = /^<(\/?)([a-z][^\s/>]*)/i.exec(tag) ?? []
    if (!name && !tag.startsWith('<!')) {
      start = markup.indexOf('<', start + 1)
      continue
    }
    if (start > textStart)
      yield { kind: 'text', markup: markup.slice(textStart, start) }
    const kind = !name ? 'comment' : slash ? 'closing' : 'opening'
    yield { kind, markup: tag, name: name.toLowerCase() || undefined }
    textStart = end + mark.length
    start = markup.indexOf('<', textStart)
  }
  if (textStart < markup.length)
    yield { kind: 'text', markup: markup.slice(textStart) }
}

/** Limits the output for untrusted HTML, because every line repeats the tags that are open. */
const MAX_DEPTH = 16

/** Keeps track of the elements that are open while reading tokens. */
export class OpenElements {
  private readonly elements: Token[] = []

  follow(tag: Token) {
    if (tag.kind === 'closing') {
      const index = this.elements.findLastIndex(({ name }) => name === tag.name)
      if (index >= 0)
        this.elements.splice(index, 1)
    }
    else if (tag.kind === 'opening' && !voidElements.has(tag.name ?? '') && !tag.markup.endsWith('/>') && this.elements.length < MAX_DEPTH) {
      this.elements.push(tag)
    }
  }

  /** the opening tags, outermost first */
  get opening(): string {
    return this.elements.map(({ markup }) => markup).join('')
  }

  get closing(): string {
    return this.elements.map(({ name }) => `</${name}>`).reverse().join('')
  }
}
