const letters = new Intl.Segmenter('zh', { granularity: 'grapheme' })
const isWordPart = (letter: string) => /^[!-~]$/.test(letter)
const neverFirst = /^[，。！？；：、）」』】》”’…]$/

/** Splits a text into parts that must not be broken: Latin words, and letters with the closing mark that follows. */
function pieces(text: string): string[] {
  const found: string[] = []
  let before = ''
  for (const { segment: letter } of letters.segment(text)) {
    if (found.length && (neverFirst.test(letter) || (isWordPart(letter) && isWordPart(before))))
      found[found.length - 1] += letter
    else
      found.push(letter)
    before = letter
  }
  return found
}

function cut(text: string, room: number, measure: (text: string) => number): string {
  const left = [...letters.segment(text)].map(({ segment }) => segment)
  while (left.length && measure(`${left.join('')}…`) > room)
    left.pop()
  return `${left.join('').trimEnd()}…`
}

/** Breaks a text into lines no wider than `room`. If it needs more than `most` lines, the last one ends in "…". */
export function wrapText(text: string, room: number, most: number, measure: (text: string) => number): string[] {
  const lines: string[] = []
  for (const paragraph of text.trim().split(/\r?\n/)) {
    let line = ''
    for (const piece of pieces(paragraph).flatMap(piece => measure(piece) > room ? [...letters.segment(piece)].map(({ segment }) => segment) : piece)) {
      if (line && measure((line + piece).trimEnd()) > room) {
        lines.push(line.trimEnd())
        line = piece.trimStart()
      }
      else {
        line += piece
      }
    }
    lines.push(line)
  }
  return lines.length <= most ? lines : [...lines.slice(0, most - 1), cut(lines.slice(most - 1).join(''), room, measure)]
}
