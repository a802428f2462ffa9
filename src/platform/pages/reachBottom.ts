const DEFAULT_DISTANCE = 50

/** True once per arrival near the bottom, and again when the content has grown since. */
export function watchBottom(distance = DEFAULT_DISTANCE) {
  let toldAt = -1
  return ({ scrollTop, scrollHeight, clientHeight }: Pick<HTMLElement, 'scrollTop' | 'scrollHeight' | 'clientHeight'>): boolean => {
    const near = scrollHeight - scrollTop - clientHeight <= distance
    const tell = near && toldAt !== scrollHeight
    toldAt = near ? scrollHeight : -1
    return tell
  }
}
