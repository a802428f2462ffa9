const DEFAULT_DISTANCE = 50

/** Returns a function for scroll events: true once each time the bottom is reached, and again after the content has grown. */
export function watchBottom(distance = DEFAULT_DISTANCE) {
  let reportedAt = -1
  return ({ scrollTop, scrollHeight, clientHeight }: Pick<HTMLElement, 'scrollTop' | 'scrollHeight' | 'clientHeight'>): boolean => {
    const near = scrollHeight - scrollTop - clientHeight <= distance
    const isReached = near && reportedAt !== scrollHeight
    reportedAt = near ? scrollHeight : -1
    return isReached
  }
}
