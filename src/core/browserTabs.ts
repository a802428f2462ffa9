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

/** ms until every tab has heard what another one has told */
const HEARD = 300

/** For what only one tab may do at a time; the others wait until it has, and until they know what came of it. */
export async function runInOneTab<T>(name: string, work: () => Promise<T>): Promise<T> {
  if (!locks)
    return work()
  return locks.request(name, async () => {
    try {
      return await work()
    }
    finally {
      await new Promise(go => setTimeout(go, HEARD))
    }
  })
}

/** What tabs are doing now that only one may do. */
export async function runningInTabs(): Promise<Set<string | undefined>> {
  const { held = [] } = await locks?.query() ?? {}
  return new Set(held.map(({ name }) => name))
}
