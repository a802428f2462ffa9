let clock: Intl.DateTimeFormat | undefined

/** From now on, texts give the hours of this zone, as those of the server do, wherever the phone is. */
export function keepSiteTime(timeZone: string) {
  const isOwn = Intl.DateTimeFormat().resolvedOptions().timeZone === timeZone
  // Sweden writes dates in an order that can be read again.
  clock = isOwn ? undefined : new Intl.DateTimeFormat('sv', { timeZone, dateStyle: 'short', timeStyle: 'medium' })
}

/** What the site's clock and calendar show then; only for reading hours, days and months. */
export function siteDate(time: Date | number = Date.now()): Date {
  const moment = new Date(time)
  return clock && !Number.isNaN(moment.getTime()) ? new Date(clock.format(moment).replace(' ', 'T')) : moment
}
