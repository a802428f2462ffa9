let zone = ''
/** absent until it is needed, nothing where the phone's own clock is right */
let clock: Intl.DateTimeFormat | null | undefined

/** From now on, texts give the hours of this zone, as those of the server do, wherever the phone is. */
export function keepSiteTime(timeZone: string) {
  zone = timeZone
  clock = undefined
}

/** Browsers take long to make the first one, and the first screen may show no time at all. */
function siteClock() {
  if (clock === undefined) {
    const isOwn = !zone || Intl.DateTimeFormat().resolvedOptions().timeZone === zone
    // Sweden writes dates in an order that can be read again.
    clock = isOwn ? null : new Intl.DateTimeFormat('sv', { timeZone: zone, dateStyle: 'short', timeStyle: 'medium' })
  }
  return clock
}

/** What the site's clock and calendar show then; only for reading hours, days and months. */
export function siteDate(time: Date | number = Date.now()): Date {
  const moment = new Date(time)
  const clock = siteClock()
  return clock && !Number.isNaN(moment.getTime()) ? new Date(clock.format(moment).replace(' ', 'T')) : moment
}
