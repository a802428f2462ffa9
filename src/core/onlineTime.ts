import { get } from './requests'
import { state } from './state'

const REPORT_INTERVAL = 60_000
const MIN_SECONDS = 10
const MAX_SECONDS = 7200

let timer: ReturnType<typeof setInterval> | undefined
/** milliseconds; 0 while nothing is counted */
let countedFrom = 0

export function startOnlineHeartbeat(): void {
  if (!state.userinfo.uid)
    return
  countedFrom = Date.now()
  clearInterval(timer)
  timer = setInterval(flushOnlineSeconds, REPORT_INTERVAL)
}

/** Tells the server how long the member has been active since the last report. */
function flushOnlineSeconds(): void {
  if (!countedFrom)
    return
  const seconds = Math.floor((Date.now() - countedFrom) / 1000)
  countedFrom = Date.now()
  if (seconds >= MIN_SECONDS)
    get('signin/reportActivity', { type: 'online', seconds: Math.min(seconds, MAX_SECONDS) }, { quiet: true }).catch(() => {})
}

export function stopOnlineHeartbeat(): void {
  flushOnlineSeconds()
  dropOnlineTime()
}

/** Discards the time since the last report, so that it isn't counted for the next member. */
export function dropOnlineTime(): void {
  clearInterval(timer)
  countedFrom = 0
}
