/**
 * For an answer that clears or closes what has been sent. `read` lists the values of a form. The returned function tells
 * whether they are still the same, so that nothing is lost that the member has written, chosen or opened since.
 */
export function sameAsNow(read: () => readonly unknown[]): () => boolean {
  const sent = read()
  return () => {
    const present = read()
    return present.length === sent.length && present.every((value, index) => Object.is(value, sent[index]))
  }
}
