import { get } from './requests'
import { state } from './state'

const reportEvery = 60_000
const shortestReport = 10
const longestReport = 7200

let timer: ReturnType<typeof setInterval> | undefined
/** milliseconds; 0 while nothing is counted */
let countedFrom = 0

export function startOnlineHeartbeat(): void {
  if (!state.userinfo.uid)
    return
  countedFrom = Date.now()
  clearInterval(timer)
  timer = setInterval(flushOnlineSeconds, reportEvery)
}

/** Tells the server how long the member has been active since the last report. */
function flushOnlineSeconds(): void {
  if (!countedFrom)
    return
  const seconds = Math.floor((Date.now() - countedFrom) / 1000)
  countedFrom = Date.now()
  if (seconds >= shortestReport)
    get('signin/reportActivity', { type: 'online', seconds: Math.min(seconds, longestReport) }, { quiet: true }).catch(() => {})
}

export function stopOnlineHeartbeat(): void {
  flushOnlineSeconds()
  dropOnlineTime()
}

/** The time of a member who has left is nobody else's. */
export function dropOnlineTime(): void {
  clearInterval(timer)
  countedFrom = 0
}
