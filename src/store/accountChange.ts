type Listener = (uid: number) => void

const listeners = new Set<Listener>()

/**
 * Registers a listener for stores with data of one member. It is called after each sign-in, and with 0 after a
 * sign-out. The same uid can be repeated when the member's own record has changed.
 */
export function onAccountChange(listener: Listener): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

export function accountChanged(uid: number) {
  listeners.forEach(listener => listener(uid))
}
