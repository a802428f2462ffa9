const open: (() => void)[] = []

/** Something lies over the page that "back" should close first. Returns what to call when it is gone. */
export function openOverlay(dismiss: () => void): () => void {
  open.push(dismiss)
  return () => {
    const index = open.indexOf(dismiss)
    if (index >= 0)
      open.splice(index, 1)
  }
}

/** Closes the uppermost one as its cancel would; false when there is none. */
export function dismissOverlay(): boolean {
  const dismiss = open.at(-1)
  dismiss?.()
  return dismiss !== undefined
}
