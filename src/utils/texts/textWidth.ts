/** About how many em wide a text is: Chinese characters are almost twice as wide as Latin ones. */
export function textWidth(text: unknown): number {
  return [...String(text ?? '')].reduce((width, character) => width + (character > '\u2E7F' ? 1 : 0.5), 0)
}
