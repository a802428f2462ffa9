import createPurifier from 'dompurify'

const tags = [
  'a',
  'b',
  'blockquote',
  'br',
  'code',
  'del',
  'div',
  'em',
  'font',
  'h1',
  'h2',
  'h3',
  'h4',
  'h5',
  'h6',
  'hr',
  'i',
  'img',
  'li',
  'ol',
  'p',
  'pre',
  's',
  'small',
  'span',
  'strong',
  'sub',
  'sup',
  'table',
  'tbody',
  'td',
  'th',
  'thead',
  'tr',
  'u',
  'ul',
]
const attributes = ['href', 'src', 'alt', 'title', 'width', 'height', 'align', 'color', 'colspan', 'rowspan', 'class', 'style']

const styles = new Set([
  'color',
  'background-color',
  'font-size',
  'font-style',
  'font-weight',
  'line-height',
  'text-align',
  'text-decoration',
  'text-indent',
  'vertical-align',
])
const plainValue = /^(?:[\w\s#%.,-]+|(?:rgb|hsl)a?\([\d\s.,%/]+\))$/i

/** The smallest and largest sizes. The browser compares them, because relative sizes multiply in nested elements. */
const sizeLimits: Record<string, [least: string, most: string]> = {
  'font-size': ['0px', '72px'],
  'line-height': ['0px', '100px'],
  'text-indent': ['-100px', '100px'],
  'vertical-align': ['-50px', '50px'],
}
const MAX_LINE_FACTOR = 4
const MAX_PICTURE_SIZE = 2000
const MAX_COLUMNS = 30

/** All other classes are removed: they could place a member's text over the app's own buttons. */
const knownClass = /^(?:cuIcon-\w+|text-[a-z]+|margin-right-xs|layim-chat-face)$/

function cleanStyle(style: string): string {
  return style.split(';').flatMap((declaration) => {
    const [written = '', value = '', ...rest] = declaration.split(':').map(part => part.trim())
    const name = written.toLowerCase()
    if (rest.length || !styles.has(name) || !plainValue.test(value) || (name === 'line-height' && Number(value) > MAX_LINE_FACTOR))
      return []
    const size = /^larger$/i.test(value) ? '1.2em' : value
    const limits = /^-?[\d.]+[a-z%]/i.test(size) && sizeLimits[name]
    return limits ? `${name}: clamp(${limits[0]}, ${size}, ${limits[1]})` : declaration
  }).join(';')
}

/** Accepts relative and http(s) addresses. Parsed as the browser does, so that blanks or upper case can't disguise a scheme. */
function isWebAddress(address: string): boolean {
  try {
    return ['http:', 'https:'].includes(new URL(address, 'https://app.invalid/').protocol)
  }
  catch {
    return false
  }
}

function cleanAttribute(name: string, value: string): string {
  if (name === 'style')
    return cleanStyle(value)
  if (name === 'class')
    return value.split(/\s+/).filter(word => knownClass.test(word)).join(' ')
  if (name === 'href' || name === 'src')
    return isWebAddress(value) ? value : ''
  if (name === 'width' || name === 'height')
    return Number.parseFloat(value) > MAX_PICTURE_SIZE ? '' : value
  if (name === 'colspan')
    return Number.parseInt(value) > MAX_COLUMNS ? String(MAX_COLUMNS) : value
  return value
}

const purifier = createPurifier(window)

purifier.addHook('uponSanitizeAttribute', (_, attribute) => {
  attribute.attrValue = cleanAttribute(attribute.attrName, attribute.attrValue)
  attribute.keepAttr = attribute.attrValue !== ''
})

purifier.addHook('afterSanitizeAttributes', (element) => {
  if (element.tagName !== 'A')
    return
  element.setAttribute('target', '_blank')
  element.setAttribute('rel', 'noopener noreferrer')
})

/** Most messages contain no other tags and skip the sanitizer: a conversation opens with many messages at once. */
const bareTags = /<\/?(?:b|br|div|em|i|p|strong|u)>/gi

/** Reduces HTML from members or the server to formatted text, pictures and links. */
export function cleanHtml(html: string): string {
  if (!html.replace(bareTags, '').includes('<'))
    return html
  return purifier.sanitize(html, { ALLOWED_TAGS: tags, ALLOWED_ATTR: attributes, ALLOW_DATA_ATTR: false, ALLOW_ARIA_ATTR: false })
}
