import { type AppEvents, emit } from '@/platform/events'
import { state } from './state'

interface Told {
  uid: number
  event: keyof AppEvents
  payload: never
}

/** The app's other tabs in this browser. */
const tabs = typeof BroadcastChannel === 'undefined' ? undefined : new BroadcastChannel('orvane')

tabs?.addEventListener('message', ({ data: { uid, event, payload } }: MessageEvent<Told>) => {
  if (uid === state.userinfo.uid)
    emit(event, payload)
})

/** Emits an event here and in every tab in which the same member is signed in. */
export function emitInTabs<K extends keyof AppEvents>(event: K, payload: AppEvents[K]): void {
  ;(emit as (event: K, payload: AppEvents[K]) => void)(event, payload)
  // Reactive records can't be handed over as they are.
  tabs?.postMessage(JSON.parse(JSON.stringify({ uid: state.userinfo.uid, event, payload })))
}

/** Browsers have locks only for pages on localhost or https. */
const { locks } = navigator as Partial<Navigator>

/** For what only one tab may do at a time; the others wait until it has. */
export async function inOneTab<T>(name: string, work: () => Promise<T>): Promise<T> {
  return locks ? locks.request(name, work) : work()
}
