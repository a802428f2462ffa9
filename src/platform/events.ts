import { getCurrentScope, onScopeDispose } from 'vue'

/**
 * The app's events and their payloads. Each event is declared in the file that owns it: `declare module
 * '@/platform/events' { interface AppEvents { DialogPost: DialogPost } }`
 */
export interface AppEvents {
  /** A message of the server's socket, re-emitted under "SR" and its type. */
  [event: `SR${string}`]: unknown
}

type Handler = (payload: never) => void

const listeners = new Map<string, Handler[]>()

/**
 * Calls the handlers synchronously, in the order of subscription. An error in one of them is logged and doesn't stop
 * the others.
 */
export function emit<K extends keyof AppEvents>(event: K, ...payload: AppEvents[K] extends void ? [] : [AppEvents[K]]): void {
  for (const handler of [...listeners.get(event) ?? []]) {
    try {
      (handler as (payload: unknown) => void)(payload[0])
    }
    catch (error) {
      console.error(`A listener of ${event} failed:`, error)
    }
  }
}

/** Returns the function that unsubscribes this handler. */
export function on<K extends keyof AppEvents>(event: K, handler: (payload: AppEvents[K]) => void): () => void {
  listeners.set(event, [...listeners.get(event) ?? [], handler])
  return () => off(event, handler)
}

export function off<K extends keyof AppEvents>(event: K, handler: (payload: AppEvents[K]) => void): void {
  const left = (listeners.get(event) ?? []).filter(other => other !== handler)
  listeners.set(event, left)
}

/** As `on`, until the end of the calling component, composable or effect scope. */
export function useEvent<K extends keyof AppEvents>(event: K, handler: (payload: AppEvents[K]) => void): void {
  const stop = on(event, handler)
  if (getCurrentScope())
    onScopeDispose(stop)
}
