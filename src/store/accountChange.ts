type Listener = (uid: number) => void

const listeners = new Set<Listener>()

/**
 * For stores that hold data of one member: told right after each sign-in, and with 0 after a sign-out.
 * The same uid can come again, when the member's own record changed.
 */
export function onAccountChange(listener: Listener): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

export function accountChanged(uid: number) {
  listeners.forEach(listener => listener(uid))
}
