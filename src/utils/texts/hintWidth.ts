/** About as many em as a field's hint is long: Chinese characters are almost twice as wide as Latin ones. */
export function hintWidth(hint: unknown): number {
  return [...String(hint ?? '')].reduce((width, character) => width + (character > '\u2E7F' ? 1 : 0.5), 0)
}
