const isWhole = /^(?:https?:\/\/|data:image\/|wxfile:\/\/|file:\/\/)/i
const isStored = /^(?:storage|attachment|addons)\//i

/** The address of a poster in whichever form the server keeps it; `siteroot` ends in "/app/". */
export function normalizePosterUrl(address: string, siteroot: string): string {
  const given = address.trim()
  if (given.startsWith('//'))
    return `https:${given}`
  if (!given || isWhole.test(given) || !siteroot.trim())
    return given
  // Only in the path: a host may begin with "app", too.
  const [, origin = '', path = ''] = /^(\w+:\/\/[^/]*)?(.*)$/.exec(siteroot.trim())!
  const root = `${origin}${path.replace(/\/app.*$/i, '')}`.replace(/\/$/, '')
  const file = given.replace(/^\.\//, '')
  if (file.startsWith('/'))
    return root + file
  return `${root}/${isStored.test(file) ? '' : 'storage/'}${file}`
}
