let zone = ''
/** undefined until it is needed, null if the phone is in the same time zone */
let clock: Intl.DateTimeFormat | null | undefined

/** Sets the time zone of all displayed times, which is the server's, wherever the phone is. */
export function keepSiteTime(timeZone: string) {
  zone = timeZone
  clock = undefined
}

/** Created when it is first needed: the first formatter takes browsers long, and the first screen may not need it. */
function siteClock() {
  if (clock === undefined) {
    const isOwn = !zone || Intl.DateTimeFormat().resolvedOptions().timeZone === zone
    // The Swedish date format can be parsed by `Date`.
    clock = isOwn ? null : new Intl.DateTimeFormat('sv', { timeZone: zone, dateStyle: 'short', timeStyle: 'medium' })
  }
  return clock
}

/** The given time as a `Date` whose local hours, days and months are those of the site's time zone. Only for reading these. */
export function siteDate(time: Date | number = Date.now()): Date {
  const moment = new Date(time)
  const clock = siteClock()
  return clock && !Number.isNaN(moment.getTime()) ? new Date(clock.format(moment).replace(' ', 'T')) : moment
}
