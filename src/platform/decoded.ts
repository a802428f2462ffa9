/** Decodes percent codes. A text with a "%" that is no valid code is returned unchanged. */
export function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  }
  catch {
    return text
  }
}
