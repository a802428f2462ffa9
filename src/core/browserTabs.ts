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
