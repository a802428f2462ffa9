/** A text without its percent codes; one that holds a "%" of its own stays as it is. */
export function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  }
  catch {
    return text
  }
}
