/** Lets a text break between its words alone, which Chinese writes without spaces. Needs "word-break: keep-all". */
export function wholeWords(text: string): string {
  // Browsers take long to fetch their first dictionary, and there is seldom anything to say at the start.
  if (!text || !('Segmenter' in Intl))
    return text
  const parts = [...new Intl.Segmenter('zh', { granularity: 'word' }).segment(text)]
  return parts.map(({ segment, isWordLike }, index) => (isWordLike && parts[index - 1]?.isWordLike ? '\u200B' : '') + segment).join('')
}
