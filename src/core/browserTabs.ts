import { type AppEvents, emit } from '@/platform/events'
import { state } from './state'

interface TabMessage {
  uid: number
  event: keyof AppEvents
  payload: never
}

/** The app's other tabs in this browser. */
const tabs = typeof BroadcastChannel === 'undefined' ? undefined : new BroadcastChannel('orvane')

tabs?.addEventListener('message', ({ data: { uid, event, payload } }: MessageEvent<TabMessage>) => {
  if (uid === state.userinfo.uid)
    emit(event, payload)
})

/** Emits an event here and in every tab in which the same member is signed in. */
export function emitInTabs<K extends keyof AppEvents>(event: K, payload: AppEvents[K]): void {
  ;(emit as (event: K, payload: AppEvents[K]) => void)(event, payload)
  // Reactive proxies can't be cloned for another tab.
  tabs?.postMessage(JSON.parse(JSON.stringify({ uid: state.userinfo.uid, event, payload })))
}

/** Browsers have locks only for pages on localhost or https. */
const { locks } = navigator as Partial<Navigator>

/** ms in which the events of one tab reach the others */
const SYNC_DELAY = 300

/** Runs `work` in one tab at a time. The other tabs wait until it is done and they have received its events. */
export async function runInOneTab<T>(name: string, work: () => Promise<T>): Promise<T> {
  if (!locks)
    return work()
  return locks.request(name, async () => {
    try {
      return await work()
    }
    finally {
      await new Promise(go => setTimeout(go, SYNC_DELAY))
    }
  })
}

/** The names of everything that `runInOneTab` is running now, in any tab. */
export async function runningInTabs(): Promise<Set<string | undefined>> {
  const { held = [] } = await locks?.query() ?? {}
  return new Set(held.map(({ name }) => name))
}
