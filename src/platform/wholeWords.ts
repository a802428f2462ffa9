/** Adds break opportunities between Chinese words, which have no spaces. Requires "word-break: keep-all". */
export function wholeWords(text: string): string {
  // Loading the browser's dictionary takes long, so it is avoided for the empty text at the start.
  if (!text || !('Segmenter' in Intl))
    return text
  const parts = [...new Intl.Segmenter('zh', { granularity: 'word' }).segment(text)]
  return parts.map(({ segment, isWordLike }, index) => (isWordLike && parts[index - 1]?.isWordLike ? '\u200B' : '') + segment).join('')
}
