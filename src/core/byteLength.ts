const encoder = new TextEncoder()

/** How long a text is in UTF-8. */
export const byteLength = (text: string): number => encoder.encode(text).length

/** No character takes more than three bytes for each of its units, so most texts needn't be counted. */
export function fitsBytes(text: string, most: number): boolean {
  return text.length * 3 <= most || byteLength(text) <= most
}
