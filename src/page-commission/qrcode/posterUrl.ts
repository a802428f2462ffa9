const absoluteUrl = /^(?:https?:\/\/|data:image\/|wxfile:\/\/|file:\/\/)/i
const storedPath = /^(?:storage|attachment|addons)\//i

/** The full URL of a poster, which servers send as a URL or as a path. `siteroot` ends in "/app/". */
export function normalizePosterUrl(address: string, siteroot: string): string {
  const given = address.trim()
  if (given.startsWith('//'))
    return `https:${given}`
  if (!given || absoluteUrl.test(given) || !siteroot.trim())
    return given
  // Cut "/app" from the path only: a host name may begin with "app" as well.
  const [, origin = '', path = ''] = /^(\w+:\/\/[^/]*)?(.*)$/.exec(siteroot.trim())!
  const root = `${origin}${path.replace(/\/app.*$/i, '')}`.replace(/\/$/, '')
  const file = given.replace(/^\.\//, '')
  if (file.startsWith('/'))
    return root + file
  return `${root}/${storedPath.test(file) ? '' : 'storage/'}${file}`
}
